import { isNetworkOnline } from '../../network/onions/network_status';
import { NetworkTime } from '../../network/storage/network_time';
import { ToastUtils } from '../../shared/notices';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import type { ConversationModel } from '../conversations/conversation';
import { updateLastMessage } from '../conversations/last_message';
import { announceTimer } from '../disappearing/announce_timer';
import { GroupSync } from '../jobs/group_sync';
import type { MessageModel } from '../messages/message';
import { sendMessageRequestResponse } from './automatic/send_request_response';
import { MessageQueue } from './queue/message_queue';
import { isRecent } from './queue/sending_rules';
import { markAsFailed } from './save_result';
import { queueMessage } from './send_message';
import { findFirstTime } from './upload_files';

/** Sends a failed message again. Without a network, a recent message waits for the network. */
export async function retrySend(message: MessageModel): Promise<void> {
  if (!isNetworkOnline() && !message.isControlMessage() && !isRecent(message.getSentAt())) {
    log.warn('retrySend: the message is too old to wait for the network');
    ToastUtils.pushNoConnection();
    return;
  }
  MessageQueue.use().admit(message.id);
  await sendAgain(message);
}

/**
 * Sends a message that has failed or was never sent. Also works for notices, such as that of a changed timer.
 */
export async function sendAgain(message: MessageModel): Promise<void> {
  const convo = message.getConversation();
  if (!convo) {
    log.warn(
      '[retrySend] Cannot retry send message, the corresponding conversation was not found.',
    );
    return;
  }
  const isGroupNotice = message.isGroupUpdate() || message.isExpirationTimerUpdate();
  if (PubKey.is03Pubkey(convo.id) && isGroupNotice) {
    // The job uploads the group's changes, and sends all failed notices of the group again.
    await GroupSync.queueNewJobIfNeeded(convo.id);
    return;
  }
  message.set({ errors: undefined, sent: false, sent_to: [] });
  if (!(await message.commit())) return;
  updateLastMessage(convo);
  if (message.isMessageRequestResponse()) await sendMessageRequestResponse(convo, message);
  else if (message.isExpirationTimerUpdate()) await resendTimerChange(convo, message);
  else queueMessage(convo, message);
}

async function resendTimerChange(convo: ConversationModel, message: MessageModel): Promise<void> {
  try {
    await announceTimer(convo, message, findFirstTime(message) ?? NetworkTime.now(), null);
  } catch (error) {
    await markAsFailed(message, error as Error);
  }
}
