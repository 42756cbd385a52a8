/**
 * Starts the messaging code with a local test network on which other test accounts can write to us. We are
 * number 1, so messages from number 1 come from another device of ours.
 *
 *     const page = await connectMessenger();
 *     await page.write(2, { body: 'Hello' });
 *     await page.poll();
 */
import { PellamService } from '../../../protos';
import { MultiEncryptWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { makeTestAccount } from '../../data/testing/test_account';
import { DURATION } from '../../util/constants';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { loadKnownBlindedKeys } from '../communities/blinded_ids';
import { pollOnceForKey } from '../receiving/polling/poll_key';
import { waitForReceiving } from '../receiving/receiving_work';
import { connectConversations } from './connect_conversations';

/** `sentAt` and `storedAt` are the current time by default. */
export type SentContent = PellamService.Content.$Properties & {
  sentAt?: number;
  storedAt?: number;
};

export async function connectMessenger() {
  const page = await connectConversations();
  await loadKnownBlindedKeys();
  const us = page.accountId;
  const [{ context }] = page.network.nodes;

  function store(data: Uint8Array, storedAt = Date.now()): string {
    return context.messages.add(us, {
      namespace: 0,
      data: fromUInt8ArrayToBase64(data),
      storedAt,
      expiresAt: storedAt + 14 * DURATION.DAYS,
    });
  }

  /** Stores messages from this author in our swarm. Returns the times at which they were sent. */
  async function send(author: number, contents: SentContent[]): Promise<number[]> {
    const dated = contents.map(content => ({ sentAt: getNextTime(), ...content }));
    for (const [index, data] of (await seal(author, us, dated)).entries()) {
      store(data, dated[index].storedAt);
    }
    return dated.map(({ sentAt }) => sentAt);
  }

  return {
    ...page,
    us,
    /** Stores any data in our swarm. */
    store,
    send,
    write: async (author: number, dataMessage: PellamService.DataMessage.$Properties) =>
      (await send(author, [{ dataMessage }]))[0],
    /** Polls our swarm. Resolves once all new messages are stored. */
    async poll(): Promise<void> {
      await pollOnceForKey([us, 'private']);
      await waitForReceiving();
    },
  };
}

/** Encrypts messages like the author's own application would. */
export async function seal(
  author: number,
  recipientPubkey: string,
  contents: SentContent[],
): Promise<Uint8Array[]> {
  const { identityKey } = await makeTestAccount(author);
  const senderEd25519Seed = identityKey.ed25519KeyPair.privateKey.slice(0, 32);
  const items = contents.map(({ sentAt, storedAt, ...content }) => {
    const sentTimestampMs = sentAt ?? getNextTime();
    const signed = { sigTimestamp: sentTimestampMs, ...content };
    const plaintext = PellamService.Content.encode(signed).finish();
    return { plaintext, sentTimestampMs, senderEd25519Seed, recipientPubkey };
  });
  return MultiEncryptWrapperNode.encryptFor1o1(items).encryptedData;
}

let lastTime = 0;

/**
 * Returns the current time, but never the same one twice, since people do not send two messages in one
 * millisecond.
 */
function getNextTime(): number {
  lastTime = Math.max(lastTime + 1, Date.now());
  return lastTime;
}
