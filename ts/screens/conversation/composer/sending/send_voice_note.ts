import { MIME } from '../../../../messaging/attachments/content_types';
import { processNewAttachment } from '../../../../messaging/attachments/new_attachment';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { sendMessage } from '../../../../messaging/sending/send_message';
import { ToastUtils } from '../../../../shared/notices';
import { removeQuotedMessage } from '../../../../store/conversations/slice';
import { dispatch, getState } from '../../../../store/page_store';
import { MAX_ATTACHMENT_FILESIZE_BYTES } from '../../../../util/constants';
import { log } from '../../../../util/logger';
import { savingQueues } from './send_composed';

/**
 * Sends a voice note. The text and files in the composer stay there. Returns false if the note was not sent.
 */
export async function sendVoiceNote(conversationId: string, recording: Blob): Promise<boolean> {
  const convo = ConvoHub.use().findChat(conversationId);
  if (!convo || recording.size === 0) {
    log.info('Empty audio blob');
    return false;
  }
  if (convo.isBlocked()) {
    ToastUtils.pushUnblockToSend();
    return false;
  }
  if (recording.size > MAX_ATTACHMENT_FILESIZE_BYTES) {
    ToastUtils.pushFileSizeErrorAsByte();
    return false;
  }
  const reply = getReply(conversationId);
  try {
    // In the queue from the start, so that a text sent meanwhile does not overtake the voice note.
    await savingQueues.of(conversationId).add(async () => {
      const stored = await processNewAttachment({
        data: new Uint8Array(await recording.arrayBuffer()),
        contentType: MIME.AUDIO_MP3,
        fileName: 'vessa-audio-message',
        isVoiceMessage: true,
      });
      await sendMessage(convo, { body: '', attachments: [stored] });
    });
  } catch (error) {
    log.error('a voice note could not be saved:', error);
    ToastUtils.pushGenericError();
    return false;
  }
  // Keep a reply that the user has chosen meanwhile.
  if (getReply(conversationId) === reply) dispatch(removeQuotedMessage(conversationId));
  return true;
}

const getReply = (conversationId: string) =>
  getState()?.conversations.quotedMessageByConversation[conversationId];
