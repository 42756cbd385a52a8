/**
 * The props for each kind of notice in the timeline. Each function returns undefined for messages of other
 * kinds.
 */
import type {
  GroupUpdate,
  GroupUpdateChange,
  MessageModelProps,
} from '../../../shared/message_records';
import { changeToDisappearingConversationMode } from '../../disappearing/rules';
import { TimerOptions } from '../../disappearing/timer_options';
import type { MessageModel } from '../message';

/**
 * Takes each return type from the field that the function fills, so a change of that field shows
 * up here as a type error.
 */
type Props<Name extends keyof MessageModelProps> = MessageModelProps[Name];

export function getPropsForDataExtractionNotification(
  message: MessageModel,
): Props<'propsForDataExtractionNotification'> {
  const notice = message.get('dataExtractionNotification');
  // A record without a type isn't a notice, so the message is left to the other builders.
  return notice?.type ? notice : undefined;
}

export function getPropsForCommunityInvitation(
  message: MessageModel,
): Props<'propsForCommunityInvitation'> {
  const invitation = message.getCommunityInvitation();
  return invitation && { serverName: invitation.name, fullUrl: invitation.url };
}

export function getPropsForTimerNotification(
  message: MessageModel,
): Props<'propsForTimerNotification'> {
  const change = message.getExpirationTimerUpdate();
  // A timer notice needs all three. Otherwise the message is left to the other builders, as it is
  // when its conversation is unknown.
  if (!change || !message.isExpirationTimerUpdate() || !message.get('source')) return undefined;
  const conversation = message.getConversation();
  if (!conversation) return undefined;
  // A missing duration counts as 0. The text, the number and the mode are all derived from this
  // one value, so that they agree.
  const timespanSeconds = change.expireTimer || 0;
  return {
    timespanText: TimerOptions.getName(timespanSeconds),
    timespanSeconds,
    expirationMode: changeToDisappearingConversationMode(
      conversation,
      change.expirationType,
      timespanSeconds,
    ),
  };
}

export function getPropsForCallNotification(
  message: MessageModel,
): Props<'propsForCallNotification'> {
  const { callNotificationType: notificationType, callMedia: media } = message.attributes;
  // If there is no type, `&&` passes on the missing value, which tells the caller that this isn't
  // a call.
  return notificationType && { messageId: message.id, notificationType, media };
}

export function getPropsForInteractionNotification(
  message: MessageModel,
): Props<'propsForInteractionNotification'> {
  const notificationType = message.getInteractionNotification();
  return notificationType && { notificationType };
}

export function getPropsForGroupUpdateMessage(
  message: MessageModel,
): Props<'propsForGroupUpdateMessage'> {
  const update = getGroupUpdateAsArray(message);
  // The update must be converted first: `findChange` reads the length of each field, and for a
  // single id stored as a string that would be its number of characters. If it finds no change,
  // the message isn't shown as a group update.
  const change = update && findChange(update);
  return change && { change };
}

/**
 * Returns the change of a group that the notice reports. Converts single ids, which older rows contain, to
 * lists.
 */
export function getGroupUpdateAsArray(message: MessageModel): GroupUpdate | undefined {
  const update = message.get('group_update');
  if (!update || !message.isGroupUpdate()) return undefined;
  const { name, avatarChange } = update;
  // Builds a new object, so the stored update keeps its form. Missing lists stay undefined and
  // empty ones stay empty.
  return {
    joined: toList(update.joined),
    joinedWithHistory: toList(update.joinedWithHistory),
    kicked: toList(update.kicked),
    promoted: toList(update.promoted),
    left: toList(update.left),
    name,
    avatarChange,
  };
}

/**
 * A notice reports one change, so the order of these tests decides when an update holds several.
 * With two ids in `joined` and one in `kicked`, the result is of type "add" with the two new
 * members, and the removal isn't reported. Changes of members come before a new name, and the
 * picture comes last.
 */
function findChange(update: GroupUpdate): GroupUpdateChange | undefined {
  const { joined, joinedWithHistory, kicked, left, promoted, name, avatarChange } = update;
  if (joined?.length) return { type: 'add', added: joined, withHistory: false };
  if (joinedWithHistory?.length)
    return { type: 'add', added: joinedWithHistory, withHistory: true };
  if (kicked?.length) return { type: 'kicked', kicked };
  if (left?.length) return { type: 'left', left };
  if (promoted?.length) return { type: 'promoted', promoted };
  if (name) return { type: 'name', newName: name };
  return avatarChange ? { type: 'avatarChange' } : undefined;
}

/**
 * The id "a" becomes `['a']`. A list is returned as the same array, not a copy, so callers
 * shouldn't change it.
 */
function toList(ids: string[] | string | undefined): string[] | undefined {
  return typeof ids === 'string' ? [ids] : ids;
}
