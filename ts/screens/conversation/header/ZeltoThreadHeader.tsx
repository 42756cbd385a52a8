/*
 * Shows who or what the open conversation is, with buttons for calls and for its info. The avatar,
 * the title and the last button all call onOpenInfo. CallButtons and Subtitle get no props: they
 * read the selected conversation from the store themselves, so a change such as typing needn't
 * redraw the whole header. Rendering this header also starts the emoji for unread messages, which
 * therefore don't play through it for requests or blocked contacts.
 */
import { tr } from '../../../localization/locale_tools';
import { getCanCall } from '../../../store/calls/selectors';
import {
  useConversationUsernameWithFallback,
  useIsTyping,
} from '../../../store/conversations/hooks';
import {
  useSelectedConversationKey,
  useSelectedIsActive,
  useSelectedIsBlocked,
  useSelectedIsNoteToSelf,
  useSelectedIsPrivate,
  useSelectedIsPrivateFriend,
  useSelectedIsPublic,
  useSelectedMembersCount,
  useSelectedSubscriberCount,
} from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import type { ProductIconName } from '../../../ui/icons/product_icons';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { VozovAduza } from '../../../ui/kit/Crown';
import { callRecipient } from '../../actions/call';
import { Avatar } from '../../common/avatar/Avatar';
import { useIsElite } from '../../common/hooks/use_zeltoline';
import { OwnMark } from '../../common/OwnMark';
import { useUnreadReleaseOnOpen } from '../feelings/use_unread_release_on_open';
import styles from './header.module.css';

/** The header of a conversation that is neither a message request nor blocked. */
export function ZeltoThreadHeader({ onOpenInfo }: { onOpenInfo: () => void }) {
  const id = useSelectedConversationKey();
  const name = useConversationUsernameWithFallback(true, id);
  const isPrivate = useSelectedIsPrivate();
  const isNoteToSelf = useSelectedIsNoteToSelf();
  const title = isNoteToSelf ? 'Note to Self' : name;
  // Hooks must run in every render, so the call isn't skipped for groups and for our own chat.
  // They pass undefined instead of an id.
  const isElite = useIsElite(isPrivate && !isNoteToSelf ? id : undefined);
  // Stays mounted when the user switches between two such chats, so the hook relies on the changed
  // id to start again.
  useUnreadReleaseOnOpen(id);
  return (
    <>
      <Avatar
        pubkey={id}
        size={40}
        forcedName={isNoteToSelf ? title : undefined}
        onAvatarClick={onOpenInfo}
      />
      <button
        type="button"
        className={styles.title}
        aria-label={isPrivate ? 'Contact info' : 'Group info'}
        aria-description={isNoteToSelf ? `${title}, ${tr('you')}` : title}
        onClick={onOpenInfo}
      >
        <span className={styles.nameLine}>
          <span dir="auto" className={styles.name} data-testid="header-conversation-name">
            {title}
          </span>
          {isNoteToSelf && <OwnMark />}
          {isElite && <VozovAduza compact />}
        </span>
        <Subtitle />
      </button>
      <CallButtons />
      <BarButton icon="moreVert" label="Chat info" onClick={onOpenInfo} />
    </>
  );
}

/**
 * There are two levels: without a chat, in our own chat, in an inactive one or with someone who
 * isn't a friend, the buttons are absent. If only the block or getCanCall prevents a call, they
 * are shown but disabled. The early return also narrows id to a string for the click handlers.
 */
function CallButtons() {
  const id = useSelectedConversationKey();
  const isNoteToSelf = useSelectedIsNoteToSelf();
  const isActive = useSelectedIsActive();
  const isFriend = useSelectedIsPrivateFriend();
  const isBlocked = useSelectedIsBlocked();
  const canCall = useAppSelector(getCanCall);
  if (!id || isNoteToSelf || !isActive || !isFriend) return null;
  const disabled = isBlocked || !canCall;
  return (
    <>
      <BarButton
        icon="videocam"
        label="Video call"
        onClick={() => callRecipient(id, true)}
        disabled={disabled}
      />
      <BarButton
        icon="call"
        label="Voice call"
        onClick={() => callRecipient(id)}
        disabled={disabled}
      />
    </>
  );
}

/**
 * While the other side is typing, this replaces both the facts and the lock. The lock has the same
 * condition as the text about encryption in useFacts, so the two must be changed together.
 */
function Subtitle() {
  const isTyping = useIsTyping(useSelectedConversationKey());
  const isPrivate = useSelectedIsPrivate();
  const isNoteToSelf = useSelectedIsNoteToSelf();
  const facts = useFacts();
  return (
    <span className={isTyping ? styles.typing : styles.subtitle}>
      {!isTyping && isPrivate && !isNoteToSelf && <ZeltoIcon icon="lock" size={11} />}
      <span dir="auto" className={styles.facts}>
        {isTyping ? 'typing…' : facts}
      </span>
    </span>
  );
}

/**
 * Our own chat can count as private too, so it has to be tested first, or it would get the text
 * about encryption. A count of 0 is not shown: a public chat with 0 subscribers gives "Channel",
 * one with 1 gives "1 member".
 */
function useFacts(): string {
  const isNoteToSelf = useSelectedIsNoteToSelf();
  const isPrivate = useSelectedIsPrivate();
  const isPublic = useSelectedIsPublic();
  const subscribers = useSelectedSubscriberCount();
  const members = useSelectedMembersCount();
  if (isNoteToSelf) return 'Message yourself';
  if (isPrivate) return 'End-to-end encrypted';
  if (isPublic) return subscribers > 0 ? countMembers(subscribers) : 'Channel';
  return members > 0 ? countMembers(members) : 'Group';
}

/**
 * The digits are grouped by the default locale, so 1234 becomes "1,234 members" in US English.
 */
const countMembers = (count: number) =>
  `${count.toLocaleString()} ${count === 1 ? 'member' : 'members'}`;

/**
 * The label is both the accessible name and the tooltip, since the button contains only an icon.
 */
interface BarButtonProps {
  icon: ProductIconName;
  label: string;
  onClick: () => void;
  disabled?: boolean;
}

/**
 * The rest of the props, onClick and disabled, go straight to the button element. If disabled is
 * left out, the button is enabled.
 */
function BarButton({ icon, label, ...button }: BarButtonProps) {
  return (
    <button type="button" className={styles.barButton} aria-label={label} title={label} {...button}>
      <ZeltoIcon icon={icon} />
    </button>
  );
}
