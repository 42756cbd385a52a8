/*
 * Sends a typing indicator to an approved private contact, without waiting for the result.
 */
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { uuidV4 } from '../../../util/uuid';
import type { ConversationModel } from '../../conversations/conversation';
import { TypingMessage } from '../content/control_messages';
import { MessageQueue } from '../queue/message_queue';

/**
 * Tells a contact whether we are typing. Does not retry if that fails, because the next indicator follows
 * soon.
 */
export function sendTypingMessage(convo: ConversationModel, isTyping: boolean): void {
  // Contacts we have not approved must not learn that we are typing, and in our own chat there is
  // nobody to tell.
  if (!convo.isPrivate() || convo.isMe() || !convo.isApproved()) return;
  const message = new TypingMessage({
    createAtNetworkTimestamp: NetworkTime.now(),
    dbMessageIdentifier: uuidV4(),
    isTyping,
  });
  // The function returns before the send finishes, so `catch` is needed here: otherwise a failure
  // would become an unhandled rejection.
  MessageQueue.use()
    .sendTo1o1NonDurably({
      pubkey: PubKey.cast(convo.id),
      message,
      namespace: SnodeNamespaces.Default,
    })
    .catch(error => log.warn('could not send a typing indicator', error));
}
