/*
 * Runs the display name lookup against a test network in three stages: with no profile stored,
 * with a name saved while other nodes withhold their answers, and with a signal that is already
 * aborted. The order matters, since the first stage needs a swarm without a profile.
 */
import { afterEach, expect, test } from 'vitest';
import { UserUtils } from '../../../identity/user';
import { connectNetwork } from '../../../network/testing/connect_network';
import { NotFoundError } from '../../../util/errors';
import { fromUInt8ArrayToBase64 } from '../../../util/string';
import { share } from '../../../util/testing/share';
import { UserConfigWrapperActions } from '../../../webworker/wrappers/user_config';
import { pollOnceForOurDisplayName } from './fetch_display_name';

const client = share(connectNetwork, 'stop');

// The client outlives a single test, so faults left in place would also affect later ones.
afterEach(() => client.network.faults.clear());

/** Saves the name in our swarm, like another device of ours would. */
async function saveName(name: string): Promise<void> {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  await UserConfigWrapperActions.init(privKeyBytes, null);
  await UserConfigWrapperActions.setName(name);
  const { data } = await UserConfigWrapperActions.push();
  // The lookup initialises the same configuration object, so it has to be released first.
  await UserConfigWrapperActions.free();
  const storedAt = Date.now();
  client.network.nodes[0].context.messages.add(client.accountId, {
    namespace: 2,
    data: fromUInt8ArrayToBase64(data[0]),
    storedAt,
    expiresAt: storedAt + 100_000,
  });
}

test('pollOnceForOurDisplayName returns the name of a restored account, even if only one node has it', async () => {
  // Each node without a profile rejects, and `Promise.any` then rejects with an `AggregateError`.
  await expect(pollOnceForOurDisplayName()).rejects.toThrow(AggregateError);
  await saveName('Amaka');
  for (const { key } of client.network.swarmOf(client.accountId).slice(1)) {
    client.network.faults.add({ at: key, withhold: 'all' });
  }
  expect(await pollOnceForOurDisplayName()).toBe('Amaka');

  // The signal is checked before any node is asked, hence a plain `NotFoundError` although the
  // name is available.
  const stopped = pollOnceForOurDisplayName(AbortSignal.abort());
  await expect(stopped).rejects.toThrow(NotFoundError);
});
