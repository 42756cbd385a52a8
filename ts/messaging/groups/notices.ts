/** Notices about changes to a group: rows in our timeline, and signed messages to the other members. */
import isEqual from 'lodash/isEqual.js';
import { getSodiumRenderer } from '../../identity';
import { UserUtils } from '../../identity/user';
import type { GroupUpdate, GroupUpdateChange } from '../../shared/message_records';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { JobQueue } from '../../util/job_queue';
import { addSingleIncomingMessage, addSingleOutgoingMessage } from '../conversations/add_message';
import type { ConversationModel } from '../conversations/conversation';
import {
  type ExpireUpdate,
  getExpireDetailsForOutgoingMessage,
  setExpirationStartTimestamp,
} from '../disappearing/rules';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { GroupUpdateMemberChangeMessage } from '../sending/content/group_updates';

interface Notice {
  convo: ConversationModel;
  diff: GroupUpdateChange;
  /** In milliseconds. The signed message about the same change has the same time. */
  sentAt: number;
  expireUpdate: Pick<ExpireUpdate, 'expirationType' | 'expirationTimer'> | null;
  /**
   * Only set for received notices. `sender` is who made the change: another member, or ourselves on another
   * device.
   */
  received?: { sender: string; messageHash: string };
}

/**
 * Stores received notices one after another. The same notice may arrive from two polls at the same time, and
 * must be stored only once.
 */
const receivedNotices = new JobQueue();

export const ClosedGroup = {
  /**
   * Adds a row about the change to the timeline, or returns the existing row if the notice is already stored.
   * Does not change the group itself.
   */
  async addUpdateMessage(notice: Notice): Promise<MessageModel> {
    const { convo, diff, sentAt, expireUpdate, received } = notice;
    if (!convo.isClosedGroupV2()) {
      throw new Error('addUpdateMessage only supports 03-groups now');
    }
    const attributes = {
      group_update: describeChange(diff),
      sent_at: sentAt,
      ...(received?.messageHash && { messageHash: received.messageHash }),
      ...describeExpiry(expireUpdate, sentAt),
    };
    const findRows = async () =>
      (await StoredMessages.getMessagesByConvoIdAndSentAt([{ convoId: convo.id, sentAt }])) ?? [];
    if (!received) {
      // Another member may have written a message in the same millisecond.
      const isOurNotice = (row: MessageModel) =>
        row.get('group_update') !== undefined && UserUtils.isUsFromCache(row.getSource() ?? '');
      return (await findRows()).find(isOurNotice) ?? addSingleOutgoingMessage(convo, attributes);
    }
    const { sender } = received;
    return receivedNotices.add(async () => {
      const isSame = (row: MessageModel) =>
        row.getSource() === sender && isEqual(row.get('group_update'), attributes.group_update);
      const known = (await findRows()).find(isSame);
      if (known) return known;
      return UserUtils.isUsFromCache(sender)
        ? addSingleOutgoingMessage(convo, { ...attributes, sent: true })
        : addSingleIncomingMessage(convo, { ...attributes, source: sender });
    });
  },
};

function describeChange(diff: GroupUpdateChange): GroupUpdate {
  if (diff.type === 'name' && diff.newName) return { name: diff.newName };
  if (diff.type === 'add' && diff.added) {
    return diff.withHistory ? { joinedWithHistory: diff.added } : { joined: diff.added };
  }
  if (diff.type === 'left' && diff.left) return { left: diff.left };
  if (diff.type === 'kicked' && diff.kicked) return { kicked: diff.kicked };
  if (diff.type === 'promoted' && diff.promoted) return { promoted: diff.promoted };
  if (diff.type === 'avatarChange') return { avatarChange: true };
  throw new Error('addUpdateMessage with unknown type of change');
}

/**
 * Returns the fields that let a notice disappear some time after it was sent. If the group's messages
 * disappear after they are read, its notices stay.
 */
function describeExpiry(expireUpdate: Notice['expireUpdate'], sentAt: number) {
  if (!expireUpdate?.expirationType || expireUpdate.expirationTimer <= 0) return {};
  if (expireUpdate.expirationType !== 'deleteAfterSend') {
    return { expirationType: 'unknown' as const, expireTimer: 0 };
  }
  return {
    expirationType: 'deleteAfterSend' as const,
    expireTimer: expireUpdate.expirationTimer,
    expirationStartTimestamp: setExpirationStartTimestamp('deleteAfterSend', sentAt),
  };
}

interface Announcement {
  convo: ConversationModel;
  groupPk: GroupPubkeyType;
  /** The group's secret key. */
  adminSecretKey: Uint8Array;
  /** The time and the id of the notice about this change in our own timeline. */
  createAtNetworkTimestamp: number;
  dbMessageIdentifier: string;
}

/**
 * Functions that build the signed messages to the group. Each returns null if its list of members is empty.
 */
export const GroupUpdateMessageFactory = {
  getWithoutHistoryControlMessage: ({
    withoutHistory: added,
    ...announcement
  }: Announcement & { withoutHistory: PubkeyType[] }) =>
    build(announcement, added, { typeOfChange: 'added', added }),

  getWithHistoryControlMessage: ({
    withHistory: added,
    ...announcement
  }: Announcement & { withHistory: PubkeyType[] }) =>
    build(announcement, added, { typeOfChange: 'addedWithHistory', added }),

  /** Returns null if the members left by themselves: their own messages have told the group. */
  getRemovedControlMessage: ({
    removed,
    fromMemberLeftMessage,
    ...announcement
  }: Announcement & { removed: PubkeyType[]; fromMemberLeftMessage: boolean }) =>
    build(announcement, fromMemberLeftMessage ? [] : removed, { typeOfChange: 'removed', removed }),

  getPromotedControlMessage: ({
    promoted,
    ...announcement
  }: Announcement & { promoted: PubkeyType[] }) =>
    build(announcement, promoted, { typeOfChange: 'promoted', promoted }),
};

type MemberChange = Pick<
  ConstructorParameters<typeof GroupUpdateMemberChangeMessage>[0],
  'typeOfChange' | 'added' | 'removed' | 'promoted'
>;

async function build(
  { convo, adminSecretKey, ...message }: Announcement,
  members: PubkeyType[],
  change: MemberChange,
): Promise<GroupUpdateMemberChangeMessage | null> {
  if (members.length === 0) return null;
  return new GroupUpdateMemberChangeMessage({
    ...message,
    ...change,
    ...getExpireDetailsForOutgoingMessage(convo),
    secretKey: adminSecretKey,
    sodium: await getSodiumRenderer(),
  });
}
