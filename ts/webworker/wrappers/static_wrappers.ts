import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import { forward } from './forward';

/**
 * Each message for several recipients is encrypted for a certain purpose, and can only be decrypted with the
 * same purpose. Decryption tries all of these in turn.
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

/** Signs requests to servers with a blinded key, which nobody can link to our account. */
export const BlindingActions = forward('Blinding', 'blindVersionPubkey', 'blindVersionSignRequest');

export const UtilitiesActions = {
  /** Removes the configuration objects of our account and of all groups from the worker. */
  freeAllWrappers: async (): Promise<void> => {
    await callZuvOdizuWorker(['Utilities', 'freeAllWrappers']);
  },
};
