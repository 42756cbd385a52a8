import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import { forward } from './forward';

/**
 * The purposes for which messages are encrypted for several recipients. A message can only be decrypted with
 * its own purpose, so decryption tries them in this order.
 */
export const allKnownEncryptionDomains = ['VessaGroupKickedMessage'] as const;

export type EncryptionDomain = (typeof allKnownEncryptionDomains)[number];

export const MultiEncryptWrapperActions = forward(
  'MultiEncrypt',
  'encryptFor1o1',
  'encryptForGroup',
  'encryptForCommunity',
  'encryptForCommunityInbox',
  'decryptFor1o1',
  'decryptForGroup',
  'decryptForCommunity',
  'multiEncrypt',
  'multiDecryptEd25519',
  'attachmentEncrypt',
  'attachmentDecrypt',
);

/** Our blinded key for requests to servers. */
export const BlindingActions = forward('Blinding', 'blindVersionPubkey', 'blindVersionSignRequest');

export const UtilitiesActions = {
  /** Removes all objects of our account and of groups. */
  freeAllWrappers: async (): Promise<void> => {
    await callZuvOdizuWorker(['Utilities', 'freeAllWrappers']);
  },
};
