import type { PellamService } from '../../../protos';
import type { ExpireUpdate } from '../disappearing/rules';
import type { BaseDecodedEnvelope } from '../receiving/envelopes';
import { stillToCome } from '../still_to_come';

export async function handleCallMessage(
  _envelope: BaseDecodedEnvelope,
  _callMessage: PellamService.ICallMessage,
  _details: { expireDetails: ExpireUpdate | null; messageHash: string },
): Promise<void> {
  stillToCome('calls');
}
