/** Sends notices about changes of a group again if they could not be sent before. */
import { PellamService } from '../../../protos';
import { getSodiumRenderer } from '../../identity';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../network/storage/network_time';
import { MAX_SUBREQUESTS_COUNT } from '../../network/storage/sub_requests/snode_api_sub_request';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import type { LibSodiumWrappers } from '../../util/sodium_utils';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { getExpireDetailsForOutgoingMessage } from '../disappearing/rules';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import {
  GroupUpdateInfoChangeMessage,
  GroupUpdateMemberChangeMessage,
} from '../sending/content/group_updates';
import { sendSequence } from '../sending/message_sender';

const { AVATAR, DISAPPEARING_MESSAGES, NAME } = PellamService.GroupUpdateInfoChangeMessage.Type;

type InfoChange = PellamService.GroupUpdateInfoChangeMessage.Type;
/**
 * Only the fields that differ between kinds of member change. The constructor's other fields come
 * from `shared` in `buildUpdate`.
 */
type MemberChange = Pick<
  ConstructorParameters<typeof GroupUpdateMemberChangeMessage>[0],
  'typeOfChange' | 'added' | 'removed' | 'promoted'
>;

/**
 * Sends the failed notices of a group again. Never rejects, so that the caller can upload other changes
 * afterwards. `MessageSender` marks the notices as sent.
 */
export async function allFailedToSentGroupControlMessagesToRetry(
  groupPk: GroupPubkeyType,
): Promise<void> {
  try {
    const failed = await StoredMessages.fetchAllGroupUpdateFailedMessage(groupPk);
    const convo = ConvoHub.use().get(groupPk);
    if (failed.length === 0 || !convo) return;
    const group = await UserGroupsWrapperActions.getGroup(groupPk);
    const secretKey = group?.secretKey;
    // A missing key and a key of length 0 both end here, because the messages and the requests
    // below are built with it.
    if (!secretKey?.length) return;
    const sodium = await getSodiumRenderer();
    // The limit applies before `buildUpdate`, and this call doesn't touch the notices beyond it.
    const updates = failed
      .slice(0, MAX_SUBREQUESTS_COUNT)
      .map(message => buildUpdate(message, convo, { secretKey, sodium }));
    const requests = await StoreGroupRequestFactory.makeGroupMessageSubRequest(updates, {
      secretKey,
      authData: null,
    });
    // The result of the sequence is not read, so the caller goes on in the same way whether or not
    // the notices were stored.
    if (requests.length > 0) await sendSequence(groupPk, requests);
  } catch (error) {
    log.warn('allFailedToSentGroupControlMessagesToRetry failed', error);
  }
}

/**
 * Builds the message of a stored notice. Keeps the time of the first attempt, by which the notice is sorted
 * in the conversation.
 */
function buildUpdate(
  message: MessageModel,
  convo: ConversationModel,
  signing: { secretKey: Uint8Array; sodium: LibSodiumWrappers },
) {
  // `||` also replaces a sent time of 0 with the current time. The identifier is that of the
  // stored notice, not a new one, so that the result of sending can be matched to it.
  const shared = {
    ...signing,
    groupPk: convo.id as GroupPubkeyType,
    createAtNetworkTimestamp: message.getSentAt() || NetworkTime.now(),
    dbMessageIdentifier: message.id,
    ...getExpireDetailsForOutgoingMessage(convo),
  };
  // A message without a group update leaves all six fields undefined, so only the timer is left to
  // check.
  const { avatarChange, name, joined, joinedWithHistory, kicked, promoted } =
    message.get('group_update') ?? {};
  const timer = message.get('expirationTimerUpdate');
  // `change` is spread last, so its fields replace those of the same name in `shared`. For a timer
  // change, the stored `expirationType` therefore wins.
  const describeInfo = (typeOfChange: InfoChange, change = {}) =>
    new GroupUpdateInfoChangeMessage({ ...shared, typeOfChange, ...change });
  const describeMembers = (change: MemberChange) =>
    new GroupUpdateMemberChangeMessage({ ...shared, ...change });

  // Builds one message per notice, from the first field that matches: a notice with both `name`
  // and `kicked` would go out as a name change. Empty names and lists count as missing.
  if (avatarChange) return describeInfo(AVATAR);
  if (name) return describeInfo(NAME, { updatedName: name });
  if (joined?.length) return describeMembers({ typeOfChange: 'added', added: ids(joined) });
  if (joinedWithHistory?.length) {
    return describeMembers({ typeOfChange: 'addedWithHistory', added: ids(joinedWithHistory) });
  }
  if (kicked?.length) return describeMembers({ typeOfChange: 'removed', removed: ids(kicked) });
  if (promoted?.length) {
    return describeMembers({ typeOfChange: 'promoted', promoted: ids(promoted) });
  }
  // Tests the object, not the seconds, so an update with `expireTimer` 0 is sent too.
  if (timer) {
    const { expireTimer: updatedExpirationSeconds, expirationType } = timer;
    return describeInfo(DISAPPEARING_MESSAGES, { updatedExpirationSeconds, expirationType });
  }
  // Returns null instead of throwing, since an error would reach the caller's `catch` and stop the
  // whole batch.
  log.warn(`allFailedToSentGroupControlMessagesToRetry unhandled result for ms ${message.id}`);
  return null;
}

/** Changes only the type for TypeScript: the stored members are always account ids. */
const ids = (members: string[]) => members as PubkeyType[];
