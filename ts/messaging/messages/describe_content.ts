import type { MessageAttributes } from '../../shared/message_records';
import { replaceUnicodeV2 } from '../attachments/file_names';
import { cutToLimit } from '../receiving/store_message/cut_to_limit';

/**
 * Returns a text that is the same for all copies of a message. It contains only the names and sizes of files,
 * because a copy may have other addresses and keys for them.
 */
export function describeContent({
  body,
  attachments,
}: Pick<MessageAttributes, 'body' | 'attachments'>): string {
  const files =
    attachments?.map(({ fileName, size }) => [replaceUnicodeV2(fileName ?? ''), size ?? 0]) ?? [];
  return JSON.stringify([cutToLimit(body ?? ''), files]);
}
