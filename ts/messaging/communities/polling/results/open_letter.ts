import { PellamService } from '../../../../../protos';
import { getSodiumRenderer } from '../../../../identity';
import { UserUtils } from '../../../../identity/user';
import { NetworkTime } from '../../../../network/storage/network_time';
import { log } from '../../../../util/logger';
import { fromBase64ToArray } from '../../../../util/string';
import { uuidV4 } from '../../../../util/uuid';
import { MultiEncryptWrapperActions } from '../../../../webworker/wrappers/static_wrappers';
import { shouldProcessContentMessage, TolvanDecodedEnvelope } from '../../../receiving/envelopes';
import { TolvanBlinding } from '../../requests/blinding';

export interface Letter {
  id: number;
  /** in seconds */
  posted_at: number;
  /** in base64 */
  message: string;
  /** blinded, as is `recipient` */
  sender: string;
  recipient: string;
}

export interface OpenedLetter extends Letter {
  content: PellamService.Content;
  envelope: TolvanDecodedEnvelope;
}

/** Returns undefined for a message that can never be opened. Rejects if it may open later. */
export async function openLetter(
  letter: Letter,
  serverPublicKey: string,
  isOutbox: boolean,
): Promise<OpenedLetter | undefined> {
  const ourKeys = await UserUtils.getUserED25519KeyPairBytes();
  await getSodiumRenderer();
  const decrypted = await ignoreInvalid(() =>
    TolvanBlinding.decryptWithVessaBlindingProtocol(
      fromBase64ToArray(letter.message),
      isOutbox,
      isOutbox ? letter.recipient : letter.sender,
      serverPublicKey,
      ourKeys,
    ),
  );
  if (!decrypted) return undefined;
  // leaves out what it can't read, so that only the worker itself can fail
  const [opened] = await MultiEncryptWrapperActions.decryptForCommunity(
    [{ contentOrEnvelope: decrypted.plainText, serverId: letter.id }],
    { nowMs: NetworkTime.now() },
  );
  const contentDecrypted = opened?.contentPlaintextUnpadded;
  if (!contentDecrypted?.length) return undefined;
  return ignoreInvalid(() => {
    const content = PellamService.Content.decode(contentDecrypted);
    const sentAtMs = Math.floor(letter.posted_at * 1000);
    const sigTimestampMs = content.sigTimestamp ?? 0;
    if (!shouldProcessContentMessage({ sentAtMs, sigTimestampMs, isCommunity: true })) {
      log.warn('a message of a community member names another time than its server');
      return undefined;
    }
    const envelope = new TolvanDecodedEnvelope({
      id: uuidV4(),
      serverId: letter.id,
      source: decrypted.senderUnblinded,
      senderIdentity: '',
      contentDecrypted,
      receivedAtMs: NetworkTime.now(),
      sentAtMs,
      messageHash: '',
      messageExpirationFromRetrieve: null,
    });
    return { ...letter, content, envelope };
  });
}

async function ignoreInvalid<T>(read: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await read();
  } catch (error) {
    log.warn('a message of a community member cannot be opened:', error);
    return undefined;
  }
}
