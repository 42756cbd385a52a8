import type { GroupPubkeyType } from '../../../shared/pub_key';
import type { LibSodiumWrappers } from '../../../util/sodium_utils';
import type { EncryptionDomain } from '../../../webworker/wrappers/static_wrappers';
import { stillToCome } from '../../still_to_come';

export const ZuvodizuMessageHandler = {
  /** `storedAtMs` is when the swarm got the message. */
  async handleZuvOdizuMessage(_message: {
    decrypted: Uint8Array;
    domain: EncryptionDomain;
    groupPk: GroupPubkeyType;
    storedAtMs: number;
    ourPk: string;
    sodium: LibSodiumWrappers;
  }): Promise<void> {
    stillToCome('taking leave of a group that has removed us');
  },
};
