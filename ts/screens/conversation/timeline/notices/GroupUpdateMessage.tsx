/*
 * Turns the change recorded in a group update into one line of text in a bubble. `describe` picks
 * the text builder by the type of the change, and `getMembers` picks the people it names, so that
 * their names can be requested. A new type of change needs a case in `describe`, and one in
 * `getMembers` too if it lists members.
 */
import type { TokenRecord } from '../../../../localization/tokens';
import {
  getGroupDisplayPictureChangeStr,
  getGroupNameChangeStr,
  getJoinedGroupUpdateChangeStr,
  getKickedGroupUpdateStr,
  getLeftGroupUpdateChangeStr,
  getPromotedGroupUpdateChangeStr,
} from '../../../../messaging/messages/texts/group_changes';
import type { GroupUpdateChange } from '../../../../shared/message_records';
import { useNewNamesOf } from '../../../../store/conversations/hooks';
import { useSelectedIsGroupV2 } from '../../../../store/conversations/selected';
import { useMessageStatus } from '../../../../store/messages/hooks';
import { useMessageGroupUpdateChange } from '../../../../store/messages/notice_hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { Localizer } from '../../../../ui/text/Localizer';
import { NotificationBubble } from './NotificationBubble';

/** The notice that the members, admins, name or picture of a group have changed. */
export function GroupUpdateMessage({ messageId }: { messageId: string }) {
  const change = useMessageGroupUpdateChange(messageId);
  const isGroupV2 = useSelectedIsGroupV2();
  // Must stay above the early return, like each hook. That is why `getMembers` accepts an
  // undefined change and answers with an empty list.
  useNewNamesOf(getMembers(change));
  const status = useMessageStatus(messageId);
  if (!change) return null;
  return (
    <NotificationBubble unicode={LUCIDE_ICONS_UNICODE.USERS_ROUND}>
      <Localizer {...describe(change, isGroupV2, status)} />
    </NotificationBubble>
  );
}

/**
 * Each type keeps its ids in a field of its own, so the type has to be tested before the field can
 * be read.
 */
function getMembers(change: GroupUpdateChange | undefined): string[] {
  switch (change?.type) {
    case 'add':
      return change.added;
    case 'kicked':
      return change.kicked;
    case 'left':
      return change.left;
    case 'promoted':
      return change.promoted;
    // Reached for a new name, a new picture and a missing change, none of which lists members.
    default:
      return [];
  }
}

function describe(
  change: GroupUpdateChange,
  isGroupV2: boolean,
  status: ReturnType<typeof useMessageStatus>,
): TokenRecord {
  // There is no default on purpose of type checking: with strict null checks, a type of change
  // without a case makes the function lack a return value, and the compiler reports it.
  switch (change.type) {
    case 'add':
      // Only this text depends on the kind of group, the shared history and the sending status.
      // The other cases need just the change itself.
      return getJoinedGroupUpdateChangeStr(change.added, isGroupV2, change.withHistory, status);
    case 'kicked':
      return getKickedGroupUpdateStr(change.kicked);
    case 'left':
      return getLeftGroupUpdateChangeStr(change.left);
    case 'promoted':
      return getPromotedGroupUpdateChangeStr(change.promoted);
    case 'name':
      return getGroupNameChangeStr(change.newName);
    case 'avatarChange':
      return getGroupDisplayPictureChangeStr();
  }
}
