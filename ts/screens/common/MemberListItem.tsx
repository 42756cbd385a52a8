import { type KeyboardEvent, useRef } from 'react';
import type { GroupMemberStatus } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { tr } from '../../localization/locale_tools';
import { PubKey } from '../../shared/pub_key';
import { useWeAreAdmin } from '../../store/conversations/group_hooks';
import { useIsMe } from '../../store/conversations/hooks';
import { useMember } from '../../store/groups/selectors';
import { VessaRadio } from '../../ui/buttons/VessaRadio';
import { isEnterKey } from '../../ui/keyboard/key_predicates';
import { REACTION_MS } from '../../ui/presses/ignore_late_keys';
import { Avatar } from './avatar/Avatar';
import { AvatarSize } from './avatar/avatar_size';
import { ContactName } from './ContactName';
import { PromoteButton, ResendButton } from './member_buttons';
import styles from './member_list_item.module.css';

interface MemberListItemProps {
  pubkey: string;
  isSelected: boolean;
  onSelect?: (pubkey: string) => void;
  onUnselect?: (pubkey: string) => void;
  /** The group whose invitation or promotion status the row shows. */
  groupPk?: string;
  displayGroupStatus?: boolean;
  /** Adds a crown to the avatar. */
  isAdmin?: boolean;
  hideRadioButton?: boolean;
  /** If true, a selected row is not highlighted. */
  disableBg?: boolean;
  /** Draws a line between this row and the next one. */
  withBorder?: boolean;
  disabled?: boolean;
  /** The conversation in which the name is shown. */
  conversationId?: string;
  dataTestId?: string;
}

/** A person in a list. The list stores who is selected. */
export function MemberListItem({
  pubkey,
  isSelected,
  onSelect,
  onUnselect,
  groupPk,
  displayGroupStatus,
  isAdmin = false,
  hideRadioButton,
  disableBg,
  withBorder,
  disabled,
  conversationId,
  dataTestId,
}: MemberListItemProps) {
  const isMe = useIsMe(pubkey);
  const hasGroupStatus = displayGroupStatus && !isMe && PubKey.is05Pubkey(pubkey);
  const member = hasGroupStatus && PubKey.is03Pubkey(groupPk) && { pubkey, groupPk };
  const weAreAdmin = useWeAreAdmin(groupPk);
  const toggle = () => {
    if (!disabled) (isSelected ? onUnselect : onSelect)?.(pubkey);
  };
  const enteredAt = useRef(-Infinity);
  // On a selected person, Enter confirms the dialog. The Enter that follows the selecting one at once must not.
  const ignoreSecondHalf = (event: KeyboardEvent) => {
    if (!isEnterKey(event)) return;
    const isSecondHalf = event.timeStamp - enteredAt.current < REACTION_MS;
    enteredAt.current = event.timeStamp;
    if (!isSecondHalf) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <div
      className={styles.row}
      data-highlighted={isSelected && !disableBg}
      data-border={withBorder}
    >
      <button
        type="button"
        aria-pressed={isSelected}
        aria-disabled={disabled}
        className={styles.person}
        data-testid={dataTestId}
        onKeyDown={ignoreSecondHalf}
        // The second half of a double click would undo the first.
        onClick={({ detail }) => detail < 2 && toggle()}
      >
        <Avatar pubkey={pubkey} size={AvatarSize.XS} showCrown={isAdmin} />
        <span className={styles.name}>
          <ContactName
            pubkey={pubkey}
            conversationId={conversationId}
            contactNameContext="member-list-item"
          />
          {member && <GroupStatusText {...member} />}
        </span>
      </button>
      {member && weAreAdmin && (
        <div className={styles.buttons}>
          <ResendButton {...member} />
          <PromoteButton {...member} />
        </div>
      )}
      {!hideRadioButton && (
        <VessaRadio
          active={isSelected}
          value={pubkey}
          inputName={pubkey}
          inputDataTestId="select-contact"
        />
      )}
    </div>
  );
}

function GroupStatusText({ pubkey, groupPk }: { pubkey: string; groupPk: string }) {
  const status = useMember(pubkey, groupPk)?.memberStatus;
  const text = status && localisedStatusFromMemberStatus(status);
  if (!text) return null;
  const hasFailed = status === 'INVITE_FAILED' || status === 'PROMOTION_FAILED';
  return (
    <span className={styles.status} data-failed={hasFailed} data-testid="contact-status">
      {text}
    </span>
  );
}

/**
 * Returns the text for the state of an invitation or promotion. Returns undefined once the member has
 * accepted.
 */
function localisedStatusFromMemberStatus(status: GroupMemberStatus): string | undefined {
  switch (status) {
    case 'INVITE_FAILED':
      return tr('groupInviteFailed');
    case 'INVITE_NOT_SENT':
      return tr('groupInviteNotSent');
    case 'INVITE_SENDING':
      return tr('groupInviteSending', { count: 1 });
    case 'INVITE_SENT':
      return tr('groupInviteSent');
    case 'INVITE_UNKNOWN':
      return tr('groupInviteStatusUnknown');
    case 'PROMOTION_FAILED':
      return tr('adminPromotionFailed');
    case 'PROMOTION_NOT_SENT':
      return tr('adminPromotionNotSent');
    case 'PROMOTION_SENDING':
      return tr('adminSendingPromotion', { count: 1 });
    case 'PROMOTION_SENT':
      return tr('adminPromotionSent');
    case 'PROMOTION_UNKNOWN':
      return tr('adminPromotionStatusUnknown');
    case 'REMOVED_UNKNOWN':
    case 'REMOVED_MEMBER':
    case 'REMOVED_MEMBER_AND_MESSAGES':
      return tr('groupPendingRemoval');
    case 'INVITE_ACCEPTED':
    case 'PROMOTION_ACCEPTED':
      return undefined;
  }
}
