/** Handles the messages that tell former members of a group that they were removed. */
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { fromBase64ToArray, fromHexToArray } from '../../../util/string';
import { MultiEncryptUtils } from '../../config_sync/multi_encrypt';
import { ZuvodizuMessageHandler } from '../../groups/receive/kicked';
import type { RetrievedMessage } from './retrieved_items';

export async function handleRevokedMessages(
  groupPk: GroupPubkeyType,
  revokedMessages: RetrievedMessage[],
): Promise<void> {
  for (const { data, storedAt } of revokedMessages) {
    try {
      const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
      const message = await MultiEncryptUtils.multiDecryptAnyEncryptionDomain({
        encoded: fromBase64ToArray(data),
        senderEd25519Pubkey: fromHexToArray(groupPk.slice(2)),
        userEd25519SecretKey: privKeyBytes,
      });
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
