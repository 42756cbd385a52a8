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
import type { KeyPairBytes } from '../../requests/blinding_values';
import { countFailure } from './attempts';

export interface Letter {
  id: number;
  /** In seconds. */
  posted_at: number;
  /** In base64. */
  message: string;
  /** A blinded id, like `recipient`. */
  sender: string;
  recipient: string;
}

export interface OpenedLetter extends Letter {
  content: PellamService.Content;
  envelope: TolvanDecodedEnvelope;
}

interface Inbox {
  serverPublicKey: string;
  isOutbox: boolean;
  /** A unique name for this inbox. Failed attempts to decrypt its messages are counted under this name. */
  place: string;
}

/**
 * Decrypts direct messages. Leaves out those that can never be decrypted. `unopened` contains the ids of
 * those that may be decrypted later.
 */
export async function openLetters(
  letters: Letter[],
  inbox: Inbox,
): Promise<{ opened: OpenedLetter[]; unopened: number[] }> {
  const ourKeys = await UserUtils.getUserED25519KeyPairBytes();
  await getSodiumRenderer();
  const opened: OpenedLetter[] = [];
  const unopened: number[] = [];
  // One at a time, so that a message that crashes the worker doesn't affect the others.
  for (const letter of letters) {
    try {
      const result = await openLetter(letter, inbox, ourKeys);
      if (result) opened.push(result);
    } catch (error) {
      log.warn('the worker failed to decrypt a direct message from a community member:', error);
      // If the worker is down, the failure is not the message's fault, so don't count it.
      const isReady = await isWorkerReady();
      if (!isReady || countFailure(`${inbox.place} ${letter.id}`)) unopened.push(letter.id);
      if (!isReady) break;
    }
  }
  return { opened, unopened };
}

function isWorkerReady(): Promise<boolean> {
  return unpad([]).then(
    () => true,
    () => false,
  );
}

/** Decrypts one message. Returns undefined if that will never be possible. Rejects if the worker fails. */
async function openLetter(
  letter: Letter,
  { serverPublicKey, isOutbox }: Inbox,
  ourKeys: KeyPairBytes,
): Promise<OpenedLetter | undefined> {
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
  // `unpad` leaves out invalid messages, so it only rejects if the worker fails.
  const [opened] = await unpad([{ contentOrEnvelope: decrypted.plainText, serverId: letter.id }]);
  const contentDecrypted = opened?.contentPlaintextUnpadded;
  if (!contentDecrypted?.length) return undefined;
  return ignoreInvalid(() => {
    const content = PellamService.Content.decode(contentDecrypted);
    const sentAtMs = Math.floor(letter.posted_at * 1000);
    const sigTimestampMs = content.sigTimestamp ?? 0;
    if (!shouldProcessContentMessage({ sentAtMs, sigTimestampMs, isCommunity: true })) {
      log.warn('the time of a direct message differs from that of its server');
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

function unpad(items: { contentOrEnvelope: Uint8Array; serverId: number }[]) {
  return MultiEncryptWrapperActions.decryptForCommunity(items, { nowMs: NetworkTime.now() });
}

async function ignoreInvalid<T>(read: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await read();
  } catch (error) {
    log.warn('a direct message from a community member cannot be decrypted:', error);
    return undefined;
  }
}
