/*
 * Offers the ways to start a conversation as rows above the contacts, with pasting as a shortcut
 * to two of them. Rows and paste use the same callbacks, but only the paste hands over a text. The
 * paste listener sits on the document, so no field needs the focus, and it goes away with the
 * overlay.
 */
import { useEffect } from 'react';
import { tr } from '../../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { useOverlayChooseAction } from '../../actions/start_conversation';
import { useIsInScope } from '../../common/keyboard/focus_scope';
import { ContactsListWithBreaks } from './ContactsListWithBreaks';
import styles from './start.module.css';

/** Lists the ways to start a conversation, and all contacts. */
export function OverlayChooseAction() {
  const { openNewMessage, openCreateGroup, openJoinCommunity, inviteAFriend } =
    useOverlayChooseAction();
  useChooseActionOnPaste();
  return (
    <div className={styles.content}>
      <div className={styles.actions}>
        <ActionRow
          title={tr('messageNew', { count: 1 })}
          unicode={LUCIDE_ICONS_UNICODE.MESSAGE_SQUARE}
          onClick={() => openNewMessage()}
        />
        <ActionRow
          title={tr('groupCreate')}
          unicode={LUCIDE_ICONS_UNICODE.USERS_ROUND}
          onClick={() => openCreateGroup()}
        />
        <ActionRow
          title={tr('communityJoin')}
          unicode={LUCIDE_ICONS_UNICODE.GLOBE}
          onClick={() => openJoinCommunity()}
        />
        <ActionRow
          title={tr('vessaInviteAFriend')}
          unicode={LUCIDE_ICONS_UNICODE.USER_ROUND_PLUS}
          onClick={inviteAFriend}
        />
      </div>
      <ContactsListWithBreaks />
    </div>
  );
}

interface ActionRowProps {
  title: string;
  unicode: LucideUnicode;
  /**
   * The button passes its click event along despite this type. A callback that takes an optional
   * text must therefore be wrapped in an arrow function, or it would get the event as its text.
   */
  onClick: () => void;
}

function ActionRow({ title, unicode, onClick }: ActionRowProps) {
  return (
    <button type="button" className={styles.action} onClick={onClick}>
      <LucideIcon unicode={unicode} iconSize="medium" />
      <span>{title}</span>
    </button>
  );
}

/** If the user pastes a community's address or an account id, opens the matching overlay with it. */
function useChooseActionOnPaste(): void {
  const { openNewMessage, openJoinCommunity } = useOverlayChooseAction();
  const isLive = useIsInScope({ scope: 'conversationList' });
  // Without a dependency array, the listener is replaced after each rendering and so sees the
  // current `isLive` and callbacks.
  useEffect(() => {
    const choose = (event: ClipboardEvent) => {
      const text = event.clipboardData?.getData('text/plain') ?? '';
      // Only the start of the text counts: `05ab` gives `openNewMessage`, while an empty text or `
      // 05ab` with a leading space gives false.
      const open =
        (text.startsWith('http') && openJoinCommunity) || (text.startsWith('05') && openNewMessage);
      if (!isLive || !open) return;
      // Comes after the check, so that a paste not handled here keeps its normal effect.
      event.preventDefault();
      open(text);
    };
    document.addEventListener('paste', choose);
    return () => document.removeEventListener('paste', choose);
  });
}
