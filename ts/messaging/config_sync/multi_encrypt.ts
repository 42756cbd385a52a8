import { log } from '../../util/logger';
import {
  allKnownEncryptionDomains,
  type EncryptionDomain,
  MultiEncryptWrapperActions,
} from '../../webworker/wrappers/static_wrappers';

interface EncryptedForMany {
  encoded: Uint8Array;
  senderEd25519Pubkey: Uint8Array;
  userEd25519SecretKey: Uint8Array;
}

export const MultiEncryptUtils = { multiDecryptAnyEncryptionDomain };

/**
 * Decrypts a message that was encrypted for several people. Tries every encryption domain, which is the
 * purpose of such a message. Returns null if it is not for us.
 */
async function multiDecryptAnyEncryptionDomain(
  message: EncryptedForMany,
): Promise<{ decrypted: Uint8Array; domain: EncryptionDomain } | null> {
  for (const domain of allKnownEncryptionDomains) {
    try {
      const decrypted = await MultiEncryptWrapperActions.multiDecryptEd25519({
        ...message,
        domain,
      });
      return { decrypted, domain };
    } catch {
      log.info(
        `multiDecryptAnyEncryptionDomain: failed to decrypt message with encryption domain: ${domain}`,
      );
    }
  }
  log.info('multiDecryptAnyEncryptionDomain: failed to decrypt message entirely');
  return null;
}
