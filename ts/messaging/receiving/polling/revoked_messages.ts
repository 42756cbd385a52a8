/** Handles the messages that tell former members of a group that they were removed. */
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { fromBase64ToArray, fromHexToArray } from '../../../util/string';
import {
  allKnownEncryptionDomains,
  type EncryptionDomain,
  MultiEncryptWrapperActions,
} from '../../../webworker/wrappers/static_wrappers';
import { ZuvodizuMessageHandler } from '../../groups/receive/kicked';
import type { RetrievedMessage } from './retrieved_items';

/**
 * `handleRevokedMessages` calls the function through this object, so a replacement of the property
 * takes effect there too.
 */
export const MultiEncryptUtils = { multiDecryptAnyEncryptionDomain };

/**
 * Handles the messages one after another, in the given order. The promise does not reject if a
 * message fails: the error is logged, and the next message gets its turn.
 */
export async function handleRevokedMessages(
  groupPk: GroupPubkeyType,
  revokedMessages: RetrievedMessage[],
): Promise<void> {
  for (const { data, storedAt } of revokedMessages) {
    try {
      const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
      // `slice(2)` cuts off the two-character prefix of the group's id, because the wrapper takes
      // the bare key: 66 characters become 64 hex digits, which are 32 bytes.
      const message = await MultiEncryptUtils.multiDecryptAnyEncryptionDomain({
        encoded: fromBase64ToArray(data),
        senderEd25519Pubkey: fromHexToArray(groupPk.slice(2)),
        userEd25519SecretKey: privKeyBytes,
      });
      // Skips both a null result, for which `decrypted.length` is undefined, and an empty
      // plaintext, whose length is 0.
      if (!message?.decrypted.length) continue;
      await ZuvodizuMessageHandler.handleZuvOdizuMessage({
        ...message,
        groupPk,
        storedAtMs: storedAt,
        ourPk: UserUtils.getOurPubKeyStrFromCache(),
        sodium: await getSodiumRenderer(),
      });
    } catch (error) {
      log.warn('SwarmPolling: handleZuvOdizuMessage failed with:', (error as Error)?.message);
    }
  }
}

interface EncryptedForMany {
  encoded: Uint8Array;
  senderEd25519Pubkey: Uint8Array;
  userEd25519SecretKey: Uint8Array;
}

/**
 * Decrypts a message that was encrypted for several people. Tries all known purposes (domains), because the
 * key depends on the purpose. Returns null if the message is not for us.
 */
async function multiDecryptAnyEncryptionDomain(
  message: EncryptedForMany,
): Promise<{ decrypted: Uint8Array; domain: EncryptionDomain } | null> {
  // The first domain that works ends the search. A wrong one makes the wrapper throw, so an
  // exception here is expected and just leads to the next attempt.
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
