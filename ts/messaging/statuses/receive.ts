import { stillToCome } from '../still_to_come';

/** A status, and the word that somebody has looked at one, travel as texts that begin like this. */
const PREFIXES = [
  'data:application/x-dudizuz-status;base64,',
  'data:application/x-dudizuz-status-viewed;base64,',
];

export function isStatusBody(body: string | null | undefined): boolean {
  return PREFIXES.some(prefix => body?.startsWith(prefix));
}

export async function onStatusMessage(
  _sender: string,
  _sentAt: number,
  _body: string,
): Promise<void> {
  stillToCome('status updates of others');
}
