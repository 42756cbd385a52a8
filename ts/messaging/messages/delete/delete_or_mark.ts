import chunk from 'lodash/chunk.js';
import partition from 'lodash/partition.js';
import type { ConversationModel } from '../../conversations/conversation';
import { removeMessages } from '../../conversations/remove_message';
import type { MessageModel } from '../message';
import { type DeletionMark, markAsDeleted } from './mark_as_deleted';

/** What is written at once, so that others get their turn. */
const PORTION = 100;

interface Deletion {
  conversation: ConversationModel;
  messages: MessageModel[];
  deletionType: DeletionMark | 'complete';
  /** the user asks for it on this device */
  actionContextIsUI: boolean;
}

/** Here alone. What nobody wrote leaves no mark behind. */
export async function deleteOrMarkAsDeletedMessages({
  conversation,
  messages,
  deletionType,
  actionContextIsUI,
}: Deletion): Promise<void> {
  for (const portion of chunk(messages, PORTION)) {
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

const getIds = (messages: MessageModel[]) => messages.map(({ id }) => id);
