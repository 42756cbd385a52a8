import type { PellamService } from '../../../../protos';
import { stillToCome } from '../../still_to_come';
import type { SwarmDecodedEnvelope } from '../envelopes';

export const UnsupportedMessages = {
  async handleNewerFormatMessage(_item: {
    swarmPublicKey: string;
    namespace: number;
    hash: string;
    rawData: Uint8Array;
    storedAtMs: number;
    expirationMs: number;
  }): Promise<void> {
    stillToCome('keeping what only a newer version can read');
  },

  async handleUnknownTypeMessage(
    _envelope: SwarmDecodedEnvelope,
    _content: PellamService.Content,
  ): Promise<void> {
    stillToCome('keeping what only a newer version can read');
  },
};
