/*
 * Sends the acceptance of a message request to a private contact, together with our profile. The
 * message takes its id and time from the notice in our timeline, so both describe the same event.
 * Errors are logged, not thrown.
 */
import { UserUtils } from '../../../identity/user';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import type { ConversationModel } from '../../conversations/conversation';
import type { MessageModel } from '../../messages/message';
import { MessageRequestResponse } from '../content/control_messages';
import { MessageQueue } from '../queue/message_queue';

/** Tells a contact that we have accepted their request. `notice` is the row in our timeline that says so. */
export async function sendMessageRequestResponse(
  convo: ConversationModel,
  notice: MessageModel,
): Promise<void> {
  if (!convo.isPrivate()) return;
  try {
    // The id ties the outgoing message to the stored notice. `||` rather than `??` also replaces a
    // sent time of 0 with the current network time.
    const response = new MessageRequestResponse({
      createAtNetworkTimestamp: notice.getSentAt() || NetworkTime.now(),
      dbMessageIdentifier: notice.id,
      userProfile: await UserUtils.getOurProfile(),
    });
    await MessageQueue.use().sendToPubKey(PubKey.cast(convo.id), response, SnodeNamespaces.Default);
  } catch (error) {
    log.error(`could not send the message request response to ${convo.idForLogging()}`, error);
  }
}
