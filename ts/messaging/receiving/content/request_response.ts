import type { PellamService } from '../../../../protos';
import { stillToCome } from '../../still_to_come';
import type { BaseDecodedEnvelope } from '../envelopes';

export async function handleMessageRequestResponse(
  _envelope: BaseDecodedEnvelope,
  _response: PellamService.MessageRequestResponse,
): Promise<void> {
  stillToCome('answers to message requests');
}
