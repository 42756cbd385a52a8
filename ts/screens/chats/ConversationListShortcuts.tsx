import { UserUtils } from '../../identity/user';
import { getLeftPaneConversationIds } from '../../store/conversations/list';
import { openConversationWithMessages } from '../../store/conversations/open_conversation';
import { resetConversationExternal } from '../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../store/hooks';
import { KbdShortcut, type Shortcut } from '../../ui/keyboard/shortcuts';
import { useKeyboardShortcut } from '../common/keyboard/use_keyboard_shortcut';

const BY_POSITION = Object.entries(KbdShortcut)
  .filter(([name]) => name.startsWith('conversationNavigation'))
  .map(([, shortcut]) => shortcut);

/** Keyboard shortcuts that work while the section with the chats is open. */
export function ConversationListShortcuts() {
  const dispatch = useAppDispatch();
  useKeyboardShortcut({
    shortcut: KbdShortcut.openNoteToSelf,
    handler: () => void openConversationWithMessages(UserUtils.getOurPubKeyStrFromCache()),
  });
  useKeyboardShortcut({
    shortcut: KbdShortcut.closeOpenConversation,
    handler: () => dispatch(resetConversationExternal()),
  });
  return BY_POSITION.map((shortcut, index) => (
    <OpenByPosition key={shortcut.keys[0]} shortcut={shortcut} index={index} />
  ));
}

/** Opens the chat at this position of the whole list, regardless of the filter. */
function OpenByPosition({ shortcut, index }: { shortcut: Shortcut; index: number }) {
  const id = useAppSelector(state => getLeftPaneConversationIds(state).at(index));
  const open = id === undefined ? null : () => void openConversationWithMessages(id);
  useKeyboardShortcut({ shortcut, handler: open });
  return null;
}
