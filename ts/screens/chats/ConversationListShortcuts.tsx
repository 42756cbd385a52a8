import { useEffect, useState } from 'react';
import { UserUtils } from '../../identity/user';
import { getLeftPaneConversationIds } from '../../store/conversations/list';
import { openConversationWithMessages } from '../../store/conversations/open_conversation';
import { resetConversationExternal } from '../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../store/hooks';
import { KbdShortcut, type Shortcut } from '../../ui/keyboard/shortcuts';
import { REACTION_MS } from '../../ui/presses/ignore_late_keys';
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

/**
 * Opens the chat at this position of the whole list, regardless of the filter. If another chat has just taken the
 * position, for example the one in which the user has written, opens the one that was there before.
 */
function OpenByPosition({ shortcut, index }: { shortcut: Shortcut; index: number }) {
  const id = useAppSelector(state => getLeftPaneConversationIds(state).at(index));
  const [seenId, setSeenId] = useState(id);
  useEffect(() => {
    const timer = setTimeout(() => setSeenId(id), REACTION_MS);
    return () => clearTimeout(timer);
  }, [id]);
  const open = seenId === undefined ? null : () => void openConversationWithMessages(seenId);
  useKeyboardShortcut({ shortcut, handler: open });
  return null;
}
