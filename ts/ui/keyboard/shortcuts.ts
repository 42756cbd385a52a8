/**
 * All keyboard shortcuts. Their actions are defined where they are used. Import this file only after the
 * texts of the interface are loaded, because it reads the names of the shortcuts immediately.
 */
import { tr } from '../../localization/locale_tools';
import { isMacOS } from '../../util/os';

export type ShortcutScope = 'global' | 'mainScreen' | 'rightPanel' | 'message';

export interface Shortcut {
  name: string;
  /** Where the shortcut works. A "global" shortcut also works while a dialog is open. */
  scope: ShortcutScope;
  /** On macOS, Cmd instead of Ctrl. */
  withCtrl?: boolean;
  withShift?: boolean;
  withAlt?: boolean;
  /** The key that is pressed together with Ctrl, Shift or Alt. The list always has one item. */
  keys: readonly string[];
}

export const ctrlKey = isMacOS() ? 'metaKey' : 'ctrlKey';
export const ctrlKeyName = isMacOS() ? 'cmd' : 'ctrl';

const ctrl = (key: string, scope: ShortcutScope, name: string): Shortcut => ({
  name,
  scope,
  withCtrl: true,
  keys: [key],
});
const ctrlShift = (key: string, scope: ShortcutScope, name: string): Shortcut => ({
  ...ctrl(key, scope, name),
  withShift: true,
});
const plain = (key: string, scope: ShortcutScope, name: string): Shortcut => ({
  name,
  scope,
  keys: [key],
});
const navigate = (key: string) => ctrl(key, 'mainScreen', 'Navigate to Conversation');

export const KbdShortcut = {
  conversationNavigation1: navigate('1'),
  conversationNavigation2: navigate('2'),
  conversationNavigation3: navigate('3'),
  conversationNavigation4: navigate('4'),
  conversationNavigation5: navigate('5'),
  conversationNavigation6: navigate('6'),
  conversationNavigation7: navigate('7'),
  conversationNavigation8: navigate('8'),
  conversationNavigation9: navigate('9'),
  closeOpenConversation: ctrl('w', 'global', 'Close Open Conversation'),
  keyboardShortcutModal: ctrl('/', 'global', 'Keyboard Shortcuts'),
  zoomIn: ctrl('+', 'global', tr('appearanceZoomIn')),
  zoomOut: ctrl('-', 'global', tr('appearanceZoomOut')),
  userSettingsModal: ctrl(',', 'global', 'User Settings'),

  newConversation: ctrl('n', 'mainScreen', tr('conversationsNew')),
  newMessage: ctrlShift('m', 'mainScreen', tr('messageNew', { count: 1 })),
  createGroup: ctrlShift('g', 'mainScreen', tr('groupCreate')),
  joinCommunity: ctrlShift('c', 'mainScreen', tr('communityJoin')),
  openNoteToSelf: ctrlShift('n', 'mainScreen', tr('noteToSelfOpen')),
  conversationListSearch: ctrl('f', 'mainScreen', tr('search')),

  closeRightPanel: plain('Escape', 'rightPanel', 'Close Panel'),

  conversationFocusTextArea: plain('Escape', 'mainScreen', tr('focusTextArea')),
  conversationUploadAttachment: ctrl('u', 'mainScreen', tr('attachmentsAdd')),
  conversationToggleEmojiPicker: ctrl('e', 'mainScreen', tr('toggleEmojiPicker')),
  conversationSettingsModal: ctrl('.', 'mainScreen', tr('conversationSettings')),

  messageToggleReactionBar: ctrlShift('e', 'message', tr('toggleReactionBarMessage')),
  messageToggleReply: ctrlShift('r', 'message', tr('toggleReplyMessage')),
  messageCopyText: ctrl('c', 'message', tr('messageCopy')),
  messageSaveAttachment: ctrl('s', 'message', tr('saveMessageAttachment')),
  messageOpenContextMenu: plain('Enter', 'message', tr('openMessageContextMenu')),
};

/** The groups in the list of shortcuts. */
export const KbdShortcutInformation = {
  general: [
    KbdShortcut.newConversation,
    KbdShortcut.newMessage,
    KbdShortcut.createGroup,
    KbdShortcut.joinCommunity,
    KbdShortcut.openNoteToSelf,
    KbdShortcut.closeOpenConversation,
    KbdShortcut.conversationListSearch,
    KbdShortcut.keyboardShortcutModal,
    navigate('1-9'),
  ],
  conversation: [
    KbdShortcut.conversationFocusTextArea,
    KbdShortcut.conversationUploadAttachment,
    KbdShortcut.conversationToggleEmojiPicker,
    KbdShortcut.conversationSettingsModal,
  ],
  message: [
    KbdShortcut.messageCopyText,
    KbdShortcut.messageToggleReply,
    KbdShortcut.messageToggleReactionBar,
    KbdShortcut.messageSaveAttachment,
    KbdShortcut.messageOpenContextMenu,
  ],
  view: [KbdShortcut.zoomIn, KbdShortcut.zoomOut],
} satisfies Record<string, readonly Shortcut[]>;
