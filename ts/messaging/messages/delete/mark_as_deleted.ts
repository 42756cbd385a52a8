import { UnsupportedMessageData } from '../../../data/unsupported_message';
import {
  type MessageAttributes,
  MessageDeletedType,
  READ_MESSAGE_STATE,
} from '../../../shared/message_records';
import { log } from '../../../util/logger';
import { deleteExternalMessageFiles } from '../../attachments/external_files';
import { updateLastMessageNow } from '../../conversations/last_message';
import { tellOfGoneMessages } from '../../conversations/remove_message';
import { refreshInMemoryDetails } from '../../conversations/unread_details';
import { commitStoredMessages, type MessageModel } from '../message';
import { noteDeletedContent } from './deleted_contents';

export type DeletionMark = 'markDeletedThisDevice' | 'markDeletedGlobally';

const NOTHING_LEFT: Partial<MessageAttributes> = {
  body: '',
  hasAttachments: 0,
  hasFileAttachments: 0,
  hasVisualMediaAttachments: 0,
  quote: undefined,
  groupInvitation: undefined,
  dataExtractionNotification: undefined,
  attachments: undefined,
  preview: undefined,
  reacts: undefined,
  reactsIndex: undefined,
  ownReactionTimes: undefined,
  callNotificationType: undefined,
  interactionNotification: undefined,
  reaction: undefined,
  messageRequestResponse: undefined,
  errors: undefined,
  unsupportedMessage: undefined,
};

/** Deletes the content of messages, but keeps their places in the conversation. */
export async function markAsDeleted(
  messages: MessageModel[],
  requestedDeleteType: DeletionMark,
  { shouldMarkAsRead }: { shouldMarkAsRead: boolean },
): Promise<void> {
  if (messages.length === 0) return;
  const isGlobal = requestedDeleteType === 'markDeletedGlobally';
  const isDeleted = isGlobal
    ? MessageDeletedType.deletedGlobally
    : MessageDeletedType.deletedLocally;
  // Load the messages again. Files that were downloaded in the meantime have to be deleted, too.
  const current = await commitStoredMessages(messages, false);
  const changing = current.filter(message => {
    const mark = message.get('isDeleted');
    return mark !== MessageDeletedType.deletedGlobally && mark !== isDeleted;
  });
  if (changing.length === 0) return;
  await Promise.all(changing.map(noteDeletedContent));

  const files = changing.map(message => ({
    attachments: message.getAttachments(),
    preview: message.getPreview(),
  }));
  const placeholders = changing.filter(message => message.isUnsupportedMessage());
  for (const message of changing) {
    message.set({
      ...NOTHING_LEFT,
      isDeleted,
      ...(shouldMarkAsRead && { unread: READ_MESSAGE_STATE.read }),
      // The message is no longer in the swarm, so remove its hash.
      ...(isGlobal && { messageHash: undefined }),
    });
  }
  await commitStoredMessages(changing);
  tellOfGoneMessages({
    conversationId: changing[0].getConversationId(),
    messageIds: changing.map(({ id }) => id),
    areMarked: true,
  });
  if (placeholders.length > 0) {
    const ids = placeholders.map(({ id }) => id);
    await UnsupportedMessageData.removeUnsupportedMessagesByPlaceholderIds(ids);
  }
  await Promise.all(files.map(deleteExternalMessageFiles)).catch(error => {
    log.warn(
      'deleting the files of deleted messages failed; the next clean-up will remove them:',
      error,
    );
  });
  await Promise.all(changing.map(message => message.setToExpire()));
  const conversation = changing[0].getConversation();
  if (!conversation) return;
  await updateLastMessageNow(conversation);
  await refreshInMemoryDetails(conversation);
}
