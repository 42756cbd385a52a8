import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import { forward } from './forward';

/** What a message for many recipients may be about, in the order in which a reader tries them. */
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

/** The identity under which the file server knows us, and nobody else. */
export const BlindingActions = forward('Blinding', 'blindVersionPubkey', 'blindVersionSignRequest');

export const UtilitiesActions = {
  /** Drops every object of our account and of all groups. */
  freeAllWrappers: async (): Promise<void> => {
    await callZuvOdizuWorker(['Utilities', 'freeAllWrappers']);
  },
};
