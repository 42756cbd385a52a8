import { UserUtils } from '../../identity/user';
import { tell } from '../../shared/events';
import type { MessageModelProps } from '../../shared/message_records';
import { log } from '../../util/logger';
import { type LongOrNumber, longOrNumberToNumber } from '../../util/long_or_number_to_number';
import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import type { MessageModel } from './message';
import { StoredMessages } from './stored_messages';

const MOST_MISSING = 1000;

/** The dates of quoted messages that had not arrived when their reply did. */
const missing = new Set<number>();

/** Loads a quoted message and passes it to the screens, which show it together with the reply. */
export async function pushQuotedMessageToStoreIfNeeded({
  id,
  author,
}: {
  /** When the quoted message was sent. */
  id: LongOrNumber;
  author: string;
}): Promise<MessageModelProps | undefined> {
  const timestamp = longOrNumberToNumber(id);
  // Others quote our posts in communities with our blinded id, but those from our other devices are stored with
  // our account id.
  const ours = isUsAnyTolvanFromCache(author) ? [UserUtils.getOurPubKeyStrFromCache()] : [];
  const places = [author, ...ours].map(source => ({ source, timestamp }));
  const [quoted] = (await StoredMessages.getMessagesBySenderAndSentAt(places)) ?? [];
  log.info(quoted ? `Found quoted message id: ${id}` : `We did not found quoted message ${id}`);
  if (!quoted) {
    const [oldest] = missing.add(timestamp);
    if (missing.size > MOST_MISSING) missing.delete(oldest);
    return undefined;
  }
  return push(quoted);
}

/** Call it when a message was stored. If a reply to it has arrived before, the screens need the message. */
export function pushIfQuotedBefore(message: MessageModel): void {
  if (missing.delete(message.getSentAt() ?? 0)) push(message);
}

function push(quoted: MessageModel): MessageModelProps {
  const props = quoted.getMessageModelProps();
  tell('quotedMessageLoaded', props);
  return props;
}
