/** What removed members may still read of a group: that they are. */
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

export async function handleRevokedMessages(
  groupPk: GroupPubkeyType,
  revokedMessages: RetrievedMessage[],
): Promise<void> {
  for (const { data, storedAt } of revokedMessages) {
    try {
      const message = await multiDecryptAnyEncryptionDomain(fromBase64ToArray(data), groupPk);
      if (!message) continue;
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

/** A message for many may be about anything that such messages are used for. Null when it is not for us. */
async function multiDecryptAnyEncryptionDomain(
  encoded: Uint8Array,
  groupPk: GroupPubkeyType,
): Promise<{ decrypted: Uint8Array; domain: EncryptionDomain } | null> {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  for (const domain of allKnownEncryptionDomains) {
    try {
      const decrypted = await MultiEncryptWrapperActions.multiDecryptEd25519({
        encoded,
        senderEd25519Pubkey: fromHexToArray(groupPk.slice(2)),
        userEd25519SecretKey: privKeyBytes,
        domain,
      });
      if (decrypted.length > 0) return { decrypted, domain };
    } catch {
      log.info(`a message for many does not open as ${domain}`);
    }
  }
  return null;
}
