/** Handles the control messages of groups: invitations and promotions for us, and updates by the members. */
import type { PellamService } from '../../../../../protos';
import { UserUtils } from '../../../../identity/user';
import { SwarmDeletion } from '../../../../network/storage/delete_from_swarm';
import { type GroupPubkeyType, PubKey } from '../../../../shared/pub_key';
import { PreConditionFailed } from '../../../../util/errors';
import { log } from '../../../../util/logger';
import { ConvoHub } from '../../../conversations/registry';
import type { ExpireUpdate } from '../../../disappearing/rules';
import { trackReceiving } from '../../../receiving/receiving_work';
import { handleMemberLeftMessage, inviteResponseReceived } from '../answers';
import {
  type FromGroup,
  handleGroupInfoChangeMessage,
  handleGroupMemberChangeMessage,
  handleGroupUpdateDeleteMemberContentMessage,
  handleGroupUpdateMemberLeftNotificationMessage,
} from './changes';
import { handleGroupUpdateInviteMessage } from './invitation';
import { handleGroupUpdatePromoteMessage } from './promotion';

/**
 * Two kinds of message share this shape. An update inside a group is spread into a `FromGroup`
 * once its ids are checked, while an invitation or promotion goes to `handle1o1GroupUpdateMessage`
 * as it is.
 */
interface GroupUpdate {
  /** In milliseconds. Signed by the sender. */
  signatureTimestamp: number;
  /** In milliseconds. The notice is sorted by this time in the conversation. */
  orderTime: number;
  updateMessage: PellamService.IGroupUpdateMessage;
  /** The id of the group. If we are invited or promoted, the id of the person who does that. */
  source: string;
  /**
   * Becomes the author of an update inside a group. For an invitation or a promotion, the author
   * is taken from `source` instead.
   */
  senderIdentity: string;
  expireUpdate: ExpireUpdate | null;
  messageHash: string;
}

interface InviteResponse {
  groupPk: GroupPubkeyType;
  author: string;
  change: { isApproved?: boolean | null };
  /** In milliseconds, by the clock of the network. */
  answeredAtMs: number;
}

export const GroupV2Receiver = {
  async handleGroupUpdateMessage(update: GroupUpdate): Promise<void> {
    const { updateMessage, source: groupPk, senderIdentity: author } = update;
    // This has to come before the check of the ids below: here `source` is a person's id, so it
    // would fail `is03Pubkey` and the invitation would be dropped.
    if (updateMessage.inviteMessage || updateMessage.promoteMessage) {
      await handle1o1GroupUpdateMessage(update);
      return;
    }
    if (!PubKey.is05Pubkey(author) || !PubKey.is03Pubkey(groupPk)) {
      log.warn('received group update message with invalid author or groupPk');
      return;
    }
    const convo = ConvoHub.use().get(groupPk);
    // An update for a group without a conversation is ignored silently. `groupPk` and `author` are
    // the values checked above.
    if (convo) await handleUpdateOfGroup(updateMessage, { ...update, convo, groupPk, author });
  },

  // Checks the conversation and the author itself, although `handleUpdateOfGroup` has already done
  // so, because it is exported and takes the author as a plain string.
  async handleGroupUpdateInviteResponseMessage(response: InviteResponse): Promise<void> {
    const { groupPk, author, change, answeredAtMs } = response;
    if (!ConvoHub.use().get(groupPk)) return;
    // A missing or null `isApproved` counts as a refusal. The member's invitation then stays as it
    // was.
    if (!change.isApproved) {
      log.info('got inviteResponse but isApproved is false. Dropping');
      return;
    }
    if (!PubKey.is05Pubkey(author)) return;
    // The time decides whether the answer fits the current invitation, with a minute of tolerance:
    // if the member was invited at second 1000, answers from 940000 ms on count.
    await inviteResponseReceived({ groupPk, member: author, answeredAtMs });
  },
};

/**
 * Handles an invitation or a promotion, then deletes it from our swarm. Our other devices don't need it,
 * because they find the group in our configuration.
 */
async function handle1o1GroupUpdateMessage(update: GroupUpdate): Promise<void> {
  const { updateMessage, source: author, messageHash } = update;
  if (!PubKey.is05Pubkey(author)) {
    log.warn('received group invite/promote with invalid author');
    // Throws, unlike the checks for updates inside a group, so the caller sees a failure.
    throw new PreConditionFailed('received group invite/promote with invalid author');
  }
  const { inviteMessage, promoteMessage } = updateMessage;
  // If both are set, the invitation wins. An error in either handler skips the deletion below, so
  // the message stays in the swarm.
  if (inviteMessage) {
    await handleGroupUpdateInviteMessage(inviteMessage, author, update);
  } else if (promoteMessage) {
    await handleGroupUpdatePromoteMessage(promoteMessage, author, update.orderTime);
  }
  if (!messageHash) return;
  // Not awaited, so handling the message doesn't wait for the network.
  trackReceiving(removeFromOurSwarm(messageHash));
}

async function removeFromOurSwarm(messageHash: string): Promise<void> {
  const ourId = UserUtils.getOurPubKeyStrFromCache();
  // A failed deletion is just logged, since the invitation or promotion has been handled by then.
  if (await SwarmDeletion.networkDeleteMessageOurSwarm(new Set([messageHash]), ourId)) return;
  log.warn(
    `failed to delete invite/promote while processing it in handle1o1GroupUpdateMessage. hash:${messageHash}`,
  );
}

/**
 * Handles one kind of change per message: if several fields are set, the first match in this order
 * wins.
 */
async function handleUpdateOfGroup(
  update: PellamService.IGroupUpdateMessage,
  source: FromGroup,
): Promise<void> {
  const { groupPk, author, signatureTimestamp } = source;
  if (update.memberChangeMessage) {
    await handleGroupMemberChangeMessage(update.memberChangeMessage, source);
  } else if (update.infoChangeMessage) {
    await handleGroupInfoChangeMessage(update.infoChangeMessage, source);
  } else if (update.memberLeftMessage) {
    // Lets an admin remove the member from the group, but adds no row here. The row comes from the
    // separate notification below. The signed time is compared with the time of the invitation, so
    // an old departure doesn't remove somebody who was invited again.
    await handleMemberLeftMessage({ groupPk, memberLeft: author, leftAtMs: signatureTimestamp });
  } else if (update.memberLeftNotificationMessage) {
    await handleGroupUpdateMemberLeftNotificationMessage(source);
  } else if (update.deleteMemberContent) {
    await handleGroupUpdateDeleteMemberContentMessage(update.deleteMemberContent, source);
  } else if (update.inviteResponse) {
    const change = update.inviteResponse;
    await GroupV2Receiver.handleGroupUpdateInviteResponseMessage({
      ...{ groupPk, author, change, answeredAtMs: signatureTimestamp },
    });
  } else {
    log.warn('received group update of unknown type. Discarding...');
  }
}
