/** Encodes statuses and view receipts as message texts. */
import { zeltostatus } from '../../../protos';
import { fromUInt8ArrayToBase64 } from '../../util/string';

export const STATUS_PREFIX = 'data:application/x-dudizuz-status;base64,';
export const VIEWED_PREFIX = 'data:application/x-dudizuz-status-viewed;base64,';

const { StoryMessage, ReceiptMessage } = zeltostatus;

export function isStatusBody(body: string | null | undefined): boolean {
  return Boolean(body?.startsWith(STATUS_PREFIX) || body?.startsWith(VIEWED_PREFIX));
}

export const writeStatus = (story: zeltostatus.StoryMessage.$Properties): string =>
  STATUS_PREFIX + fromUInt8ArrayToBase64(StoryMessage.encode(story).finish());

/** Returns the text that tells the author that we have viewed a status. `ts` is the time of the status. */
export function writeReceipt(ts: number): string {
  const receipt = { type: ReceiptMessage.Type.VIEWED, timestamp: [ts] };
  return VIEWED_PREFIX + fromUInt8ArrayToBase64(ReceiptMessage.encode(receipt).finish());
}
