/*
 * Turns an outgoing message into the request that stores it on a swarm, without sending anything
 * itself. The kind of the receiver's key and the namespace together choose one of two paths. For a
 * group, the request factory gets the plain bytes together with the cached group. For an account,
 * the bytes are encrypted here with our seed, then wrapped in a request.
 */
import { UserUtils } from '../../identity/user';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import {
  type StoreGroupMessageSubRequest,
  StoreUserMessageSubRequest,
} from '../../network/storage/sub_requests/store';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../shared/pub_key';
import { ed25519Str } from '../../util/string';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { RawMessage } from './content/raw_message';

export type StoreMessageRequest = StoreUserMessageSubRequest | StoreGroupMessageSubRequest;

/**
 * Encrypts the message for its receiver. If the same message is encrypted again, the bytes differ for an
 * account. For a group they are the same, unless the group has a new key.
 */
export async function encryptMessage(message: RawMessage): Promise<StoreMessageRequest> {
  const { device, namespace } = message;
  // Key and namespace must both match. A group key with `Default`, for example, passes neither
  // check and ends in the error below.
  if (PubKey.is03Pubkey(device) && namespace === SnodeNamespaces.ClosedGroupMessages) {
    return buildForGroup(message, device);
  }
  if (PubKey.is05Pubkey(device) && namespace === SnodeNamespaces.Default) {
    return buildForAccount(message, device);
  }
  throw new Error(`cannot send messages to ${ed25519Str(device)} in namespace ${namespace}`);
}

async function buildForGroup(message: RawMessage, destination: GroupPubkeyType) {
  // Read without waiting, so the group must already be in the cache when a message to it is
  // encrypted.
  const group = UserGroupsWrapperActions.getCachedGroup(destination);
  if (!group) throw new Error('messageToRequest03: no such group found in wrapper');
  const [request] = await StoreGroupRequestFactory.makeGroupMessageSubRequest(
    [
      {
        destination,
        createAtNetworkTimestamp: message.networkTimestampCreated,
        dbMessageIdentifier: message.dbMessageIdentifier,
        isForUsToo: message.isForUsToo,
        // The factory takes the content and the TTL as functions, so the fixed values of the
        // message are wrapped.
        plainTextBuffer: () => message.plainTextBuffer,
        ttl: () => message.ttl,
      },
    ],
    group,
  );
  return request;
}

async function buildForAccount(message: RawMessage, destination: PubkeyType) {
  const { plainTextBuffer, networkTimestampCreated: sentTimestampMs } = message;
  // Works on lists: one message goes in, so its result is at index 0. The time is that of the
  // message's creation, not of this attempt, and the request below carries the same one.
  const { encryptedData } = await MultiEncryptWrapperActions.encryptFor1o1([
    {
      plaintext: plainTextBuffer,
      sentTimestampMs,
      recipientPubkey: destination,
      senderEd25519Seed: await UserUtils.getUserEd25519Seed(),
    },
  ]);
  return new StoreUserMessageSubRequest({
    destination,
    encryptedData: encryptedData[0],
    ttlMs: message.ttl,
    dbMessageIdentifier: message.dbMessageIdentifier,
    isForUsToo: message.isForUsToo,
    createdAtNetworkTimestamp: sentTimestampMs,
    plainTextBuffer,
    getNow: NetworkTime.now,
  });
}
