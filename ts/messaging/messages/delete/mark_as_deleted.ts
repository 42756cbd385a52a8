import { UnsupportedMessageData } from '../../../data/unsupported_message';
import {
  type MessageAttributes,
  MessageDeletedType,
  READ_MESSAGE_STATE,
} from '../../../shared/message_records';
import { log } from '../../../util/logger';
import { deleteExternalMessageFiles } from '../../attachments/external_files';
import { updateLastMessage } from '../../conversations/last_message';
import type { MessageModel } from '../message';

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
  callNotificationType: undefined,
  interactionNotification: undefined,
  reaction: undefined,
  messageRequestResponse: undefined,
  errors: undefined,
  unsupportedMessage: undefined,
};

/** Leaves the message in its place, without what it said. */
export async function markAsDeleted(
  message: MessageModel,
  requestedDeleteType: DeletionMark,
  { shouldMarkAsRead }: { shouldMarkAsRead: boolean },
): Promise<void> {
  // files that have arrived meanwhile have to go too
  if (!(await message.commit(false))) return;
  const isGlobal = requestedDeleteType === 'markDeletedGlobally';
  const isDeleted = isGlobal
    ? MessageDeletedType.deletedGlobally
    : MessageDeletedType.deletedLocally;
  const current = message.get('isDeleted');
  if (current === MessageDeletedType.deletedGlobally || current === isDeleted) return;

  const files = { attachments: message.getAttachments(), preview: message.getPreview() };
  const wasPlaceholder = message.isUnsupportedMessage();
  message.set({
    ...NOTHING_LEFT,
    isDeleted,
    ...(shouldMarkAsRead && { unread: READ_MESSAGE_STATE.read }),
    // the swarm has it no longer
    ...(isGlobal && { messageHash: undefined }),
  });
  await message.commit();
  if (wasPlaceholder) {
    await UnsupportedMessageData.removeUnsupportedMessagesByPlaceholderIds([message.id]);
  }
  await deleteExternalMessageFiles(files).catch(error => {
    log.warn(`files of ${message.idForLogging()} stay until the next clean-up`, error);
  });
  await message.setToExpire();
  const conversation = message.getConversation();
  if (!conversation) return;
  await conversation.refreshInMemoryDetails();
  updateLastMessage(conversation);
}
