/** Describes a message in one plain text, for the list of conversations and for notifications. */
import { PellamService } from '../../../../protos';
import { tr, tStripped, tStrippedWithObj } from '../../../localization/locale_tools';
import type { TokenRecord } from '../../../localization/tokens';
import type { GroupUpdate, PropsForMessage } from '../../../shared/message_records';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import { ConvoHub } from '../../conversations/registry';
import { changeToDisappearingConversationMode } from '../../disappearing/rules';
import { getTimerNotificationStr } from '../../disappearing/timer_texts';
import type { MessageModel } from '../message';
import { getMessagePropStatus } from '../render_props/message_props';
import { getGroupUpdateAsArray } from '../render_props/notice_props';
import * as groupChanges from './group_changes';
import { replaceMentions } from './mentions';

const { SCREENSHOT } = PellamService.DataExtractionNotification.Type;

/**
 * Undefined passes the message on to the next function. An empty string is an answer too: it ends
 * the search and leaves the message without a text.
 */
type Describer = (message: MessageModel) => string | undefined;

/** The first function that returns a text is used. */
const DESCRIBERS: Describer[] = [
  message => (message.isUnsupportedMessage() ? tr('messageUnsupported') : undefined),
  describeGroupUpdate,
  message =>
    message.isCommunityInvitation() ? `😎 ${tStripped('communityInvitation')}` : undefined,
  describeDataExtraction,
  describeCall,
  describeFailedLeave,
  describeReaction,
  describeTimerChange,
  describeAcceptedRequest,
  describeBody,
  message =>
    message.getAttachments()?.length ? tStripped('contentDescriptionMediaMessage') : undefined,
];

/**
 * The order of the table matters for messages that fit several entries. A picture with a caption
 * is described by its caption, because `describeBody` comes before the test for attachments;
 * without one, it gets the general text for media. A message that nothing describes gives an empty
 * text.
 */
export function getNotificationText(message: MessageModel): string {
  for (const describe of DESCRIBERS) {
    const text = describe(message);
    if (text !== undefined) return text;
  }
  return '';
}

function describeGroupUpdate(message: MessageModel): string | undefined {
  const update = getGroupUpdateAsArray(message);
  if (!update) return undefined;
  // The kind of group follows from its id alone, so this works even if the conversation isn't
  // loaded.
  const isGroupV2 = PubKey.is03Pubkey(message.getConversationId());
  // Only the texts about new members use the status. While it is "sending" or "error", they say
  // that invitations are being sent.
  const status = getMessagePropStatus(message);
  return tStrippedWithObj(chooseGroupText(update, isGroupV2, status));
}

/**
 * Puts one change into words, and the first match wins. An update with a new name and two new
 * members only mentions the name, since the lists of members who joined, were removed or were
 * promoted are looked at last.
 */
function chooseGroupText(
  update: GroupUpdate,
  isGroupV2: boolean,
  status: PropsForMessage['status'],
): TokenRecord {
  const { left, name, avatarChange, joined, joinedWithHistory, kicked, promoted } = update;
  if (left) return groupChanges.getLeftGroupUpdateChangeStr(left);
  if (name) return groupChanges.getGroupNameChangeStr(name);
  if (avatarChange) return groupChanges.getGroupDisplayPictureChangeStr();
  if (joined?.length) {
    return groupChanges.getJoinedGroupUpdateChangeStr(joined, isGroupV2, false, status);
  }
  if (joinedWithHistory?.length) {
    // The first `true` stands for a group of the newer kind. With false, the wording for older
    // groups would be chosen, which ignores the shared history.
    return groupChanges.getJoinedGroupUpdateChangeStr(joinedWithHistory, true, true, status);
  }
  if (kicked?.length) return groupChanges.getKickedGroupUpdateStr(kicked);
  if (promoted?.length) return groupChanges.getPromotedGroupUpdateChangeStr(promoted);
  // Still returns a text, so a group update is never passed on to the later functions.
  log.warn('did not build a specific change for getDescription of ', update);
  return { token: 'groupUpdated' };
}

function describeDataExtraction(message: MessageModel): string | undefined {
  if (!message.isDataExtractionNotification()) return undefined;
  const name = getName(message.get('source') ?? '');
  // Every other type, and a missing one, is described as saved media.
  const isScreenshot = message.get('dataExtractionNotification')?.type === SCREENSHOT;
  return tStripped(isScreenshot ? 'screenshotTaken' : 'attachmentsMediaSaved', { name });
}

function describeCall(message: MessageModel): string | undefined {
  if (!message.isCallNotification()) return undefined;
  // Uses the conversation rather than the source of the message, so that the text names the other
  // person for outgoing calls too.
  const name = getName(message.getConversationId());
  switch (message.get('callNotificationType')) {
    case 'missed-call':
      return tStripped('callsMissedCallFrom', { name });
    case 'started-call':
      return tStripped('callsYouCalled', { name });
    case 'answered-a-call':
      return `${name} called you`;
    default:
      // A call of another type isn't described here and is passed on to the later functions.
      return undefined;
  }
}

function describeFailedLeave(message: MessageModel): string | undefined {
  // The empty object stands in for messages without an interaction. Their status is then
  // undefined, and the test below passes them on, as it does for every interaction other than a
  // failed attempt to leave.
  const { interactionType, interactionStatus } = message.getInteractionNotification() ?? {};
  const conversation = message.getConversation();
  if (interactionStatus !== 'error' || interactionType !== 'leave' || !conversation) {
    return undefined;
  }
  const name = getName(conversation.id);
  if (conversation.isOpenGroupV2())
    return tStripped('communityLeaveError', { community_name: name });
  // In a chat that is neither a community nor a group, the empty text ends the search, so nothing
  // is shown for the failure.
  return conversation.isGroup() ? tStripped('groupLeaveErrorFailed', { group_name: name }) : '';
}

function describeReaction(message: MessageModel): string | undefined {
  const { emoji } = message.get('reaction') ?? {};
  // A reaction without an emoji gives no text here, so the later functions can still describe the
  // message.
  return emoji ? tStripped('emojiReactsNotification', { emoji }) : undefined;
}

function describeTimerChange(message: MessageModel): string | undefined {
  const change = message.getExpirationTimerUpdate();
  if (!change || !message.isExpirationTimerUpdate()) return undefined;
  const conversation = message.getConversation();
  // The mode can't be worked out without the conversation. The empty text keeps the later
  // functions from describing the change as something else.
  if (!conversation) return '';
  const { expirationType, expireTimer } = change;
  return tStrippedWithObj(
    getTimerNotificationStr({
      author: message.get('source') ?? '',
      expirationMode: changeToDisappearingConversationMode(
        conversation,
        expirationType,
        expireTimer,
      ),
      isGroup: conversation.isGroup(),
      timespanSeconds: expireTimer,
    }),
  );
}

function describeAcceptedRequest(message: MessageModel): string | undefined {
  if (!message.isMessageRequestResponse()) return undefined;
  // The direction tells who accepted: an incoming response comes from the other person, while an
  // outgoing one is ours, and its text names the person whose request we accepted.
  if (message.isIncoming()) return tStripped('messageRequestsAccepted');
  return tStripped('messageRequestYouHaveAccepted', { name: getName(message.getConversationId()) });
}

function describeBody(message: MessageModel): string | undefined {
  const body = message.get('body');
  if (!body) return undefined;
  // Without this step, the text would show the ids of the mentioned people instead of their names.
  const snippet = replaceMentions(body);
  const conversation = message.getConversation();
  // Only communities and groups of the newer kind need the author in front of the text. If the
  // conversation is unknown, both tests are true as well, and the body stands alone.
  if (!conversation?.isOpenGroupV2() && !conversation?.isClosedGroupV2()) return snippet;
  const source = message.get('source') ?? '';
  const author = isUsAnyTolvanFromCache(source) ? tr('you') : getName(source);
  return tr('messageSnippetGroup', { author, message_snippet: snippet });
}

/**
 * Has a placeholder for people without a known name, so the texts above always have something to
 * insert.
 */
function getName(id: string): string {
  return ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id);
}
