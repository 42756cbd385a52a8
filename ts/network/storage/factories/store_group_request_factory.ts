/** Builds the requests that store messages and configuration in a group's swarm. */

import { UserUtils } from '../../../identity/user';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { TTL_DEFAULT } from '../../../util/constants';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { MultiEncryptWrapperActions } from '../../../webworker/wrappers/static_wrappers';
import { SnodeNamespaces } from '../namespaces';
import { NetworkTime } from '../network_time';
import type { GroupDetailsNeededForSignature } from '../signature/snode_group_signature';
import {
  StoreGroupInfoSubRequest,
  StoreGroupKeysSubRequest,
  StoreGroupMembersSubRequest,
  StoreGroupMessageSubRequest,
} from '../sub_requests/store';
import { type GroupAdminDetails, requireAdminKey } from './require_admin_key';

/** The properties of an outgoing message that are needed to store it on the group's swarm. */
interface MessageForGroup {
  destination: string;
  createAtNetworkTimestamp: number;
  dbMessageIdentifier: string;
  isForUsToo?: boolean;
  plainTextBuffer(): Uint8Array;
  /** How long nodes store the message, in milliseconds. */
  ttl(): number;
}

interface PendingConfigData {
  namespace: number;
  /** Each is stored as a separate message. */
  ciphertexts: Uint8Array[];
}

/** The group's encryption keys come first, so that members can always decrypt what is stored after them. */
const CONFIG_KINDS = [
  { namespace: SnodeNamespaces.ClosedGroupKeys, SubRequest: StoreGroupKeysSubRequest },
  { namespace: SnodeNamespaces.ClosedGroupInfo, SubRequest: StoreGroupInfoSubRequest },
  { namespace: SnodeNamespaces.ClosedGroupMembers, SubRequest: StoreGroupMembersSubRequest },
];

export const StoreGroupRequestFactory = {
  makeGroupMessageSubRequest,
  makeStoreGroupConfigSubRequest,
  makeStoreGroupKeysSubRequest,
};

/** Encrypts the messages, and builds a request for each. Skips those that are null. */
async function makeGroupMessageSubRequest(
  updateMessages: Array<MessageForGroup | null | undefined>,
  { authData, secretKey }: Pick<GroupDetailsNeededForSignature, 'authData' | 'secretKey'>,
): Promise<StoreGroupMessageSubRequest[]> {
  const messages = updateMessages.filter(message => message !== null && message !== undefined);
  if (messages.length === 0) return [];
  const groupPk = messages[0].destination as GroupPubkeyType;
  if (messages.some(({ destination }) => destination !== groupPk)) {
    throw new Error('makeGroupMessageSubRequest: not all messages are for the same destination');
  }
  const times = new Set(messages.map(message => message.createAtNetworkTimestamp));
  if (times.size !== messages.length) {
    throw new Error(
      'tried to send batch request with messages having the same timestamp, this is not supported on all platforms.',
    );
  }
  const encryptedMessages = await encryptForGroup(messages, groupPk);
  return messages.map(
    (message, index) =>
      new StoreGroupMessageSubRequest({
        encryptedData: encryptedMessages[index],
        groupPk,
        ttlMs: message.ttl(),
        dbMessageIdentifier: message.dbMessageIdentifier,
        isForUsToo: message.isForUsToo,
        createdAtNetworkTimestamp: message.createAtNetworkTimestamp,
        authData,
        secretKey,
        getNow: NetworkTime.now,
      }),
  );
}

async function encryptForGroup(messages: MessageForGroup[], groupPk: GroupPubkeyType) {
  const groupEncKey = await MetaGroupWrapperActions.keyGetEncryptionKeyHex(groupPk);
  const senderEd25519Seed = await UserUtils.getUserEd25519Seed();
  const { encryptedData } = await MultiEncryptWrapperActions.encryptForGroup(
    messages.map(message => ({
      plaintext: message.plainTextBuffer(),
      sentTimestampMs: message.createAtNetworkTimestamp,
      groupEd25519Pubkey: groupPk,
      groupEncKey,
      senderEd25519Seed,
    })),
  );
  if (encryptedData.length !== messages.length) {
    throw new Error(
      'makeGroupMessageSubRequest: MultiEncryptWrapperActions.encryptForGroup did not return the right count of items',
    );
  }
  return encryptedData;
}

/**
 * Builds the requests that store changed configuration. Ignores changes whose namespace is not in
 * `CONFIG_KINDS`.
 */
function makeStoreGroupConfigSubRequest({
  group,
  pendingConfigData,
}: {
  group: GroupAdminDetails;
  pendingConfigData: PendingConfigData[];
}) {
  if (pendingConfigData.length === 0) return [];
  const admin = requireAdminKey(group, 'makeStoreGroupConfigSubRequest', 'pendingConfigMsgs');
  return CONFIG_KINDS.flatMap(({ namespace, SubRequest }) =>
    pendingConfigData
      .filter(pending => pending.namespace === namespace)
      .flatMap(({ ciphertexts }) => ciphertexts)
      .map(encryptedData => new SubRequest({ encryptedData, ...admin, ...describeConfigStore() })),
  );
}

/** Builds the request that stores the keys with which new members can read older messages. */
function makeStoreGroupKeysSubRequest({
  encryptedSupplementKeys,
  group,
}: {
  encryptedSupplementKeys: Uint8Array | null;
  group: GroupAdminDetails;
}) {
  if (!encryptedSupplementKeys?.length) return undefined;
  const admin = requireAdminKey(group, 'makeStoreGroupKeysSubRequest', 'keysEncryptedMessage');
  return new StoreGroupKeysSubRequest({
    encryptedData: encryptedSupplementKeys,
    ...admin,
    ...describeConfigStore(),
  });
}

function describeConfigStore() {
  return { ttlMs: TTL_DEFAULT.CONFIG_MESSAGE, getNow: NetworkTime.now };
}
