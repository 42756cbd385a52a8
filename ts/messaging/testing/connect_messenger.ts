/**
 * A whole messenger in the test's process, on a network of its own, and others who write to it.
 *
 *     const page = await connectMessenger();
 *     await page.write(2, { body: 'Hello' });
 *     await page.poll();
 *     await page.stop();
 */
import { PellamService } from '../../../protos';
import { makeTestAccount } from '../../data/testing/test_account';
import { UserUtils } from '../../identity/user';
import { setupI18n } from '../../localization/i18n';
import { SnodePool } from '../../network/nodes/snode_pool';
import { BatchRequests } from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import { StoreUserMessageSubRequest } from '../../network/storage/sub_requests/store';
import { connectNetwork } from '../../network/testing/connect_network';
import type { PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { loadKnownBlindedKeys } from '../communities/blinded_ids';
import { waitForFollowUps } from '../receiving/follow_up';
import { pollOnceForKey } from '../receiving/polling/poll_key';
import { closeConversations, openConversations } from './start_conversations';

/** Sent now, unless it says when. */
type SentContent = PellamService.Content.$Properties & { sentAt?: number };

export async function connectMessenger() {
  await setupI18n({ crowdinLocale: 'en' });
  const client = await connectNetwork();
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  await openConversations(privKeyBytes);
  await loadKnownBlindedKeys();
  const us = client.accountId as PubkeyType;

  /** As their own application would: encrypted, and stored in our swarm. Gives when it was sent. */
  async function send(author: number, contents: SentContent[]): Promise<number[]> {
    const { identityKey } = await makeTestAccount(author);
    const times = contents.map(({ sentAt }) => sentAt ?? getNextTime());
    const { encryptedData } = await MultiEncryptWrapperActions.encryptFor1o1(
      contents.map((content, index) => ({
        plaintext: PellamService.Content.encode({
          sigTimestamp: times[index],
          ...content,
        }).finish(),
        sentTimestampMs: times[index],
        senderEd25519Seed: identityKey.ed25519KeyPair.privateKey.slice(0, 32),
        recipientPubkey: us,
      })),
    );
    await storeForUs(encryptedData);
    return times;
  }

  const storeForUs = (encryptedData: Uint8Array[]) => store(us, encryptedData);

  return {
    ...client,
    us,
    send,
    storeForUs,
    /** One text or whatever else a data message says. */
    write: async (author: number, dataMessage: PellamService.DataMessage.$Properties) =>
      (await send(author, [{ dataMessage }]))[0],
    makeId: async (number: number) => (await makeTestAccount(number)).accountId,
    /** Ends when all that came is stored. */
    async poll() {
      await pollOnceForKey([us, 'private']);
      await waitForFollowUps();
    },
    async stop() {
      await closeConversations();
      await client.stop();
    },
  };
}

async function store(destination: PubkeyType, encryptedData: Uint8Array[]): Promise<void> {
  await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: encryptedData.map(
      data =>
        new StoreUserMessageSubRequest({
          destination,
          encryptedData: data,
          ttlMs: DURATION.DAYS,
          plainTextBuffer: null,
          dbMessageIdentifier: null,
          createdAtNetworkTimestamp: NetworkTime.now(),
          getNow: NetworkTime.now,
        }),
    ),
    targetNode: await SnodePool.getNodeFromSwarmOrThrow(destination),
    associatedWith: destination,
    allow401s: false,
    method: 'sequence',
    timeoutMs: 10 * DURATION.SECONDS,
  });
}

let lastTime = 0;

/** People do not send two messages in one millisecond. */
function getNextTime(): number {
  lastTime = Math.max(lastTime + 1, NetworkTime.now());
  return lastTime;
}
