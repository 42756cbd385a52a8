import chunk from 'lodash/chunk.js';
import partition from 'lodash/partition.js';
import { Data } from '../../../data/data';
import { NetworkTime } from '../../../network/storage/network_time';
import { TTL_DEFAULT } from '../../../util/constants';
import type { ConversationModel } from '../../conversations/conversation';
import { removeMessages } from '../../conversations/remove_message';
import type { MessageModel } from '../message';
import { type DeletionMark, markAsDeleted } from './mark_as_deleted';

/** Messages are written in portions, so that other database calls don't have to wait for long. */
const PORTION = 100;

interface Deletion {
  conversation: ConversationModel;
  messages: MessageModel[];
  deletionType: DeletionMark | 'complete';
  /** True if the user deletes the messages on this device, false if the deletion comes from elsewhere. */
  actionContextIsUI: boolean;
}

/**
 * Deletes messages on this device. Depending on `deletionType`, removes them completely, or deletes only
 * their content and marks them as deleted. Notices are always removed completely.
 */
export async function deleteOrMarkAsDeletedMessages({
  conversation,
  messages,
  deletionType,
  actionContextIsUI,
}: Deletion): Promise<void> {
  for (const portion of chunk(messages, PORTION)) {
    if (conversation.isClosedGroupV2()) await noteDeleted(portion);
    if (deletionType === 'complete') {
      await removeMessages(conversation, getIds(portion));
      continue;
    }
    const [removed, marked] = partition(
      portion,
      message => message.isControlMessage() || (actionContextIsUI && message.isMarkedAsDeleted()),
    );
    await removeMessages(conversation, getIds(removed));
    await markAsDeleted(marked, deletionType, { shouldMarkAsRead: actionContextIsUI });
  }
}

/**
 * Stores the hashes of deleted messages of a group for as long as the swarm may keep the messages. When we become
 * an admin of the group, its messages are fetched again, and these must not come back.
 */
async function noteDeleted(messages: MessageModel[]): Promise<void> {
  const hashes = messages.flatMap(message => message.getMessageHash() || []);
  const expiresAt = NetworkTime.now() + TTL_DEFAULT.CONTENT_MESSAGE;
  // Don't use the id of the group here: the hashes that are stored with it are deleted before fetching again.
  const conversationId = 'deleted';
  await Data.saveSeenMessageHashes(hashes.map(hash => ({ hash, expiresAt, conversationId })));
}

const getIds = (messages: MessageModel[]) => messages.map(({ id }) => id);
