import type { MessageModelProps } from '../../shared/message_records';
import { tell } from '../../shared/news';
import { log } from '../../util/logger';
import { type LongOrNumber, longOrNumberToNumber } from '../../util/long_or_number_to_number';
import { StoredMessages } from './stored_messages';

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
  const [quoted] =
    (await StoredMessages.getMessagesBySenderAndSentAt([{ source: author, timestamp }])) ?? [];
  log.info(quoted ? `Found quoted message id: ${id}` : `We did not found quoted message ${id}`);
  if (!quoted) return undefined;
  const props = quoted.getMessageModelProps();
  tell('quotedMessageLoaded', props);
  return props;
}
