/** Functions in the main window for the test of the network. */

import { registerSingleDevice } from '../ts/account/account_manager';
import { generateMnemonic } from '../ts/identity/mnemonic';
import { UserUtils } from '../ts/identity/user';
import { networkTimings } from '../ts/network/network_timings';
import { SnodePool } from '../ts/network/nodes/snode_pool';
import { OnionPaths, onionPaths } from '../ts/network/onions/onion_path';
import { BatchRequests } from '../ts/network/storage/batch_requests';
import { expireMessagesOnSnode } from '../ts/network/storage/expire_request';
import { NetworkTime } from '../ts/network/storage/network_time';
import { SnodeAPIRetrieve } from '../ts/network/storage/snode_api_retrieve';
import { StoreUserMessageSubRequest } from '../ts/network/storage/sub_requests/store';
import type { PubkeyType } from '../ts/shared/pub_key';
import { DURATION } from '../ts/util/constants';
import { retry } from '../ts/util/retry';
import { fromBase64ToArray, toHex } from '../ts/util/string';
import { MultiEncryptWrapperActions } from '../ts/webworker/wrappers/static_wrappers';

/** How often `send` and `read` below repeat a request that fails. */
const RETRIES = { name: 'request', retries: 9, minTimeout: 50, factor: 1 };

/**
 * The test calls these functions through `evaluate`, so arguments and results have to be plain
 * data that can be copied between the two processes. `register` comes first, since the others work
 * with its account or the network it has contacted. `send` and `read` go through the real request
 * code, but encrypt, decrypt and retry here, without the message database.
 */
const network = {
  /** Creates an account and returns its id. */
  async register(): Promise<string> {
    // Changed before the registration, so that its first requests already use the short limits.
    // Nodes that are stopped on purpose would otherwise hold up each attempt much longer.
    Object.assign(networkTimings, { nodeRequestTimeout: 2000, guardTestTimeout: 1000 });
    Object.assign(networkTimings, { pathBuildRetryPause: 10, poolRefreshRetryPause: 10 });
    await registerSingleDevice(await generateMnemonic(), 'english', 'Amaka', async () => {});
    return UserUtils.getOurPubKeyStrFromCache();
  },

  getPool: SnodePool.getRandomSnodePool,
  refreshPool: SnodePool.forceRefreshRandomSnodePool,
  getSwarm: SnodePool.getSwarmFor,
  async getPaths() {
    // Called only for its effect: it makes sure that there is a path before the whole list is
    // returned.
    await OnionPaths.getOnionPath();
    return onionPaths;
  },

  async send(text: string, destination: string): Promise<void> {
    const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
    // The same time goes into the encrypted message and into the request. It is the network's
    // time, which may differ from the clock of this computer.
    const sentTimestampMs = NetworkTime.now();
    // Takes and returns lists. With one message in, its result is `encryptedData[0]`.
    const { encryptedData } = await MultiEncryptWrapperActions.encryptFor1o1([
      {
        plaintext: new TextEncoder().encode(text),
        sentTimestampMs,
        senderEd25519Seed: privKeyBytes.slice(0, 32),
        recipientPubkey: destination,
      },
    ]);
    // Built once, outside the retries, so each attempt sends the same encrypted bytes and not a
    // second version of the message.
    const request = new StoreUserMessageSubRequest({
      destination: destination as PubkeyType,
      encryptedData: encryptedData[0],
      ttlMs: DURATION.DAYS,
      plainTextBuffer: null,
      dbMessageIdentifier: null,
      createdAtNetworkTimestamp: sentTimestampMs,
      getNow: NetworkTime.now,
    });
    // The node is chosen inside the repeated function, so an attempt after a failure can go to
    // another node of the swarm.
    await retry(
      async () =>
        BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
          unsignedSubRequests: [request],
          targetNode: await SnodePool.getNodeFromSwarmOrThrow(destination),
          associatedWith: destination,
          method: 'sequence',
          timeoutMs: networkTimings.nodeRequestTimeout,
        }),
      RETRIES,
    );
  },

  /** Returns all messages that our swarm has for us, the oldest first. */
  async read() {
    const us = UserUtils.getOurPubKeyStrFromCache();
    // Without a last hash, the node returns messages from the start and not only new ones. The
    // test relies on this when it compares the whole list.
    const namespaces = [{ namespace: 0, lastHash: null }];
    // One namespace is requested, so the first result is the only one needed.
    const [{ messages }] = await retry(
      async () =>
        SnodeAPIRetrieve.retrieveNextMessagesNoRetries(
          await SnodePool.getNodeFromSwarmOrThrow(us),
          us,
          namespaces,
          us,
          null,
          false,
        ),
      RETRIES,
    );
    const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
    const opened = await MultiEncryptWrapperActions.decryptFor1o1(
      messages.messages!.map(({ hash, data }) => ({
        messageHash: hash,
        envelopePayload: fromBase64ToArray(data),
      })),
      { ed25519PrivateKeyHex: toHex(privKeyBytes.slice(0, 32)) },
    );
    // Nothing is sorted here. The order is that of the swarm's answer, which the test checks.
    return opened.map(({ messageHash, decodedEnvelope }) => ({
      hash: messageHash,
      from: decodedEnvelope.vessaId,
      text: new TextDecoder().decode(decodedEnvelope.contentPlaintextUnpadded),
    }));
  },

  /** Lets messages expire in an hour. Returns the hashes of those for which the swarm has confirmed it. */
  async keepForAnHour(hashes: string[]): Promise<string[]> {
    // One moment for all messages, used again below to recognise the confirmed expiry.
    const readAt = NetworkTime.now();
    const details = hashes.map(messageHash => ({
      messageHash,
      readAt,
      expireTimerMs: DURATION.HOURS,
    }));
    // `send` stores messages for a day, so an hour from now is earlier and counts as shortening.
    const updated = await expireMessagesOnSnode(details, { shortenOrExtend: 'shorten' });
    // With `readAt` at 1,000,000, only an expiry of exactly 4,600,000 counts. Messages with any
    // other time are left out, so the caller sees a shorter list and not an error.
    return updated
      .filter(({ updatedExpiryMs }) => updatedExpiryMs === readAt + DURATION.HOURS)
      .map(({ messageHash }) => messageHash);
  },
};

/**
 * The test imports this module only as a type. That makes `window.network` known there without
 * running the code outside the window.
 */
declare global {
  interface Window {
    network: typeof network;
  }
}

window.network = network;
