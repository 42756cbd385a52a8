/**
 * Starts the messaging code with a local test network, and can read the swarms of other test accounts.
 *
 *     const page = await connectConversations();
 *     await sendMessage(convo, { body: 'hello' });
 *     await expect.poll(() => page.readSwarm(2)).toMatchObject([{ dataMessage: { body: 'hello' } }]);
 */
import { startNetwork } from '../../../devnet/network';
import { PellamService } from '../../../protos';
import { MultiEncryptWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { makeTestAccount } from '../../data/testing/test_account';
import { publishIsOnline } from '../../network/onions/network_status';
import { connectTo } from '../../network/testing/connect_client';
import { fromBase64ToArray, toHex } from '../../util/string';
import { startConversations } from './start_conversations';

export async function connectConversations(...[ownAnswers]: Parameters<typeof startConversations>) {
  const network = await startNetwork();
  const disconnect = await connectTo(network.deployment);
  const page = await startConversations(ownAnswers);
  publishIsOnline(true);
  return {
    ...page,
    network,
    /** Returns the decrypted messages in the swarm of this test account. We are number 1. */
    async readSwarm(accountNumber: number): Promise<PellamService.Content[]> {
      const { accountId, identityKey } = await makeTestAccount(accountNumber);
      const [{ context }] = network.nodes;
      const items = [...context.messages.listAfter(accountId, 0, '')];
      const opened = MultiEncryptWrapperNode.decryptFor1o1(
        items.map(({ data, hash }) => ({
          envelopePayload: fromBase64ToArray(data),
          messageHash: hash,
        })),
        { ed25519PrivateKeyHex: toHex(identityKey.ed25519KeyPair.privateKey.slice(0, 32)) },
      );
      return opened.map(({ decodedEnvelope }) =>
        PellamService.Content.decode(decodedEnvelope.contentPlaintextUnpadded),
      );
    },
    async end() {
      await disconnect();
      await page.end();
      await network.stop();
    },
  };
}
