/** Sends the text and the files of a message as a new message of ours. */

import { processNewAttachment } from '../../../messaging/attachments/new_attachment';
import { loadAttachmentData } from '../../../messaging/attachments/stored_files';
import { ConvoHub } from '../../../messaging/conversations/registry';
import type { MessageModel } from '../../../messaging/messages/message';
import { StoredMessages } from '../../../messaging/messages/stored_messages';
import { publishMentions } from '../../../messaging/messages/texts/mentions';
import { sendMessage } from '../../../messaging/sending/send_message';
import type { AttachmentType } from '../../../shared/attachment_records';
import { getConversationPropsById } from '../../../store/conversations/hooks';
import { canWriteTo, takesFiles } from '../../../store/conversations/selected';
import { getState } from '../../../store/page_store';
import { log } from '../../../util/logger';

interface Forwarded {
  /** The number of files that were left out, because they are no longer stored here. */
  missingFiles: number;
}

/** Sends a copy of a message to another conversation. Returns null if nothing was sent. */
export async function forwardMessage(
  messageId: string,
  targetConversationId: string,
): Promise<Forwarded | null> {
  const message = await StoredMessages.getMessageById(messageId);
  // A stranger may have accepted our message request since the list was opened. Then the chat with them has
  // another id.
  const target = ConvoHub.use().findChat(targetConversationId);
  if (!message || !target || !canForward(message)) return null;
  const all = message.get('attachments') ?? [];
  // Don't forward a part of the message while other files are still being downloaded.
  if (all.some(({ path, error }) => path === undefined && !error)) return null;
  const files = all.filter(({ path }) => path);
  if (!isOpenToUs(target.id, files.length > 0)) return null;
  if (files.length === 0 && !getBody(message)) return null;
  const attachments: AttachmentType[] = [];
  for (const file of files) attachments.push(await copyAttachment(file));
  await sendMessage(target, { body: publishMentions(getBody(message)), attachments });
  return { missingFiles: all.length - files.length };
}

/**
 * Returns true if the message was deleted. If that can't be checked, returns false, so that the dialog stays
 * open.
 */
export async function isGone(messageId: string): Promise<boolean> {
  try {
    const message = await StoredMessages.getMessageById(messageId, true);
    return !message || message.isMarkedAsDeleted();
  } catch (error) {
    log.warn('checking whether the message to forward was deleted failed:', error);
    return false;
  }
}

/**
 * Returns true if we can still write to the conversation. For example, an admin may have removed us from the
 * group since the list was opened.
 */
function isOpenToUs(conversationId: string, hasFiles: boolean): boolean {
  const state = getState()!;
  const convo = getConversationPropsById(state, conversationId);
  return Boolean(convo && canWriteTo(state, convo) && (!hasFiles || takesFiles(convo)));
}

/** Returns true if the message can be forwarded: it must not be a notice, deleted or empty. */
function canForward(message: MessageModel): boolean {
  if (message.isControlMessage() || message.isMarkedAsDeleted()) return false;
  return getBody(message) !== '' || message.hasAttachments();
}

function getBody(message: MessageModel): string {
  return (message.get('body') ?? '').trim();
}

/**
 * Stores a new copy of the file, so that it is uploaded with a new URL and a new key. Other people know those
 * of the original.
 */
async function copyAttachment(source: AttachmentType): Promise<AttachmentType> {
  const { contentType, fileName, isVoiceMessage = false, flags, caption, size } = source;
  const { data } = await loadAttachmentData(source);
  if (size && data.length === 0) throw new Error('the file cannot be decrypted');
  const stored = await processNewAttachment({ data, contentType, fileName });
  return { ...stored, isVoiceMessage, flags, caption };
}
