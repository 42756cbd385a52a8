/*
 * Builds the requests that store encrypted data in a swarm: messages for an account or a group,
 * and configuration for our own devices or a group. The base class checks and encodes the data,
 * and each subclass adds the destination, the namespace and the signature that its kind needs.
 * Wrong keys and empty data throw at construction, before anything is signed. Signatures and
 * timestamps are made in `build`, so a repeated request gets new ones. `requestOrder` moves a
 * group's keys to the front of a batch.
 */
import { UserUtils } from '../../../identity/user';
import { PubKey, type PubkeyType } from '../../../shared/pub_key';
import { ed25519Str, fromUInt8ArrayToBase64 } from '../../../util/string';
import {
  type GroupNamespace,
  SnodeNamespace,
  SnodeNamespaces,
  type UserConfigNamespace,
} from '../namespaces';
import { SnodeGroupSignature } from '../signature/snode_group_signature';
import { SnodeSignature } from '../signature/snode_signature';
import { SnodeAPISubRequest } from './snode_api_sub_request';

interface StoreArguments {
  encryptedData: Uint8Array;
  ttlMs: number;
  /** The network's time in milliseconds. */
  getNow: () => number;
}

/** Fields for finding the message in our database after the node has stored it. */
interface SentMessage {
  /**
   * Null if there is no message in the database to find.
   */
  dbMessageIdentifier: string | null;
  createdAtNetworkTimestamp: number;
  /** Usually, this device ignores its own messages when a poll returns them. If true, it handles this one. */
  isForUsToo?: boolean;
}

/**
 * Keeps the data, its lifetime and the clock for the different kinds of stores.
 */
abstract class StoreSubRequest extends SnodeAPISubRequest<'store'> {
  /**
   * Set by the subclasses after this constructor has run, so the constructor must not read it. The
   * same holds for `destination`.
   */
  abstract readonly namespace: SnodeNamespaces;
  readonly encryptedData: Uint8Array;
  readonly ttlMs: number;
  readonly getNow: () => number;

  constructor({ encryptedData, ttlMs, getNow }: StoreArguments) {
    super('store');
    if (encryptedData.length === 0) throw new Error('the encrypted data to store cannot be empty');
    this.encryptedData = encryptedData;
    this.ttlMs = ttlMs;
    this.getNow = getNow;
  }

  loggingId() {
    const role = SnodeNamespace.toRole(this.namespace);
    return `${this.method}-${ed25519Str(this.destination)}-${role}`;
  }

  /**
   * Returns the fields that describe the stored item, with the bytes as base64 text: the bytes 1,
   * 2, 3 become 'AQID'. The subclasses spread them into their params.
   */
  protected describeItem() {
    return { ttl: this.ttlMs, data: fromUInt8ArrayToBase64(this.encryptedData) };
  }
}

/** Stores a message for an account. Not signed, because anybody may write to an account. */
export class StoreUserMessageSubRequest extends StoreSubRequest {
  readonly namespace = SnodeNamespaces.Default;
  readonly destination: PubkeyType;
  /**
   * Stays on this device: `build` does not put it into the params.
   */
  readonly plainTextBuffer: Uint8Array | null;
  readonly dbMessageIdentifier: string | null;
  readonly createdAtNetworkTimestamp: number;
  readonly isForUsToo: boolean;

  /**
   * `rest` holds the arguments of the base class; the others are kept here for the code that
   * handles the result.
   */
  constructor({
    destination,
    plainTextBuffer,
    dbMessageIdentifier,
    createdAtNetworkTimestamp,
    isForUsToo = false,
    ...rest
  }: StoreArguments &
    SentMessage & { destination: PubkeyType; plainTextBuffer: Uint8Array | null }) {
    super(rest);
    // For null, the optional chaining gives undefined, which is not 0, so null passes and only an
    // empty array is refused.
    if (plainTextBuffer?.length === 0) {
      throw new Error('StoreUserMessageSubRequest: plainTextBuffer is either null or non-empty');
    }
    this.destination = destination;
    this.plainTextBuffer = plainTextBuffer;
    this.dbMessageIdentifier = dbMessageIdentifier;
    this.createdAtNetworkTimestamp = createdAtNetworkTimestamp;
    this.isForUsToo = isForUsToo;
  }

  async build() {
    const { method, destination: pubkey, namespace } = this;
    // The clock is read at each build, so a message that is sent again carries a later time than
    // `createdAtNetworkTimestamp`, which stays the same.
    const params = { pubkey, timestamp: this.getNow(), namespace, ...this.describeItem() };
    return { method, params };
  }
}

/** Stores a configuration message for our other devices. */
export class StoreUserConfigSubRequest extends StoreSubRequest {
  readonly namespace: UserConfigNamespace;
  /**
   * Read once at construction, so the log name keeps showing this key.
   */
  readonly destination = UserUtils.getOurPubKeyStrFromCache();

  constructor({ namespace, ...rest }: StoreArguments & { namespace: UserConfigNamespace }) {
    super(rest);
    this.namespace = namespace;
  }

  async build() {
    const { method, namespace } = this;
    // The signer also supplies our public keys and the timestamp, which is why they are not set
    // here and `getNow` is not called.
    const signed = await SnodeSignature.getSnodeSignatureParamsUs({ method, namespace });
    return { method, params: { namespace, ...this.describeItem(), ...signed } };
  }
}

interface StoreGroupMessageArguments extends StoreArguments, SentMessage {
  groupPk: string;
  /** The group's secret key, which signs the requests of admins. Members sign with `authData`. */
  secretKey: Uint8Array | null;
  authData: Uint8Array | null;
}

/**
 * Stores a message in a group's swarm, for an admin or for a member.
 */
export class StoreGroupMessageSubRequest extends StoreSubRequest {
  readonly namespace = SnodeNamespaces.ClosedGroupMessages;
  readonly destination: string;
  readonly dbMessageIdentifier: string | null;
  readonly createdAtNetworkTimestamp: number;
  readonly isForUsToo: boolean;
  private readonly secretKey: Uint8Array | null;
  private readonly authData: Uint8Array | null;

  constructor(args: StoreGroupMessageArguments) {
    // The base class picks its own fields from `args`, so the additional ones do no harm.
    super(args);
    if (!PubKey.is03Pubkey(args.groupPk)) {
      throw new Error('StoreGroupMessageSubRequest requires a 03 pubkey');
    }
    // One of the two is enough, and having both is accepted too. An empty array counts as missing,
    // just like null.
    if (!args.secretKey?.length && !args.authData?.length) {
      throw new Error('StoreGroupMessageSubRequest needs either authData or secretKey to be set');
    }
    this.destination = args.groupPk;
    this.dbMessageIdentifier = args.dbMessageIdentifier;
    this.createdAtNetworkTimestamp = args.createdAtNetworkTimestamp;
    // Turns an omitted value into false, so that the field is always a boolean.
    this.isForUsToo = Boolean(args.isForUsToo);
    this.secretKey = args.secretKey;
    this.authData = args.authData;
  }

  async build() {
    const { method, namespace, destination: pubkeyHex, secretKey, authData } = this;
    // Both credentials are passed on, and the signer chooses between them.
    const group = { pubkeyHex, secretKey, authData };
    const signed = await SnodeGroupSignature.getSnodeGroupSignature({ method, namespace, group });
    return { method, params: { namespace, ...this.describeItem(), ...signed } };
  }
}

interface StoreGroupConfigArguments extends StoreArguments {
  groupPk: string;
  secretKey: Uint8Array | null;
}

/** Stores configuration of a group. Only admins may do that. */
export class StoreGroupConfigSubRequest extends StoreSubRequest {
  /**
   * Decides the place in a batch as well as where the data is stored, see `requestOrder`.
   */
  readonly namespace: GroupNamespace;
  readonly destination: string;
  private readonly secretKey: Uint8Array;

  constructor({
    namespace,
    groupPk,
    secretKey,
    ...rest
  }: StoreGroupConfigArguments & { namespace: GroupNamespace }) {
    super(rest);
    if (!PubKey.is03Pubkey(groupPk)) {
      throw new Error('StoreGroupConfigSubRequest: group config namespace required a 03 pubkey');
    }
    // Unlike for group messages, `authData` cannot replace the key here.
    if (!secretKey?.length) throw new Error('StoreGroupConfigSubRequest needs secretKey to be set');
    this.namespace = namespace;
    this.destination = groupPk;
    this.secretKey = secretKey;
  }

  async build() {
    const { method, namespace, destination: pubkeyHex, secretKey } = this;
    // With `authData` set to null, the signature can only come from the secret key.
    const group = { pubkeyHex, secretKey, authData: null };
    const signed = await SnodeGroupSignature.getSnodeGroupSignature({ method, namespace, group });
    return { method, params: { namespace, ...this.describeItem(), ...signed } };
  }

  /**
   * Stores the group's encryption keys first, so that members can always decrypt what is stored after them.
   */
  override requestOrder() {
    // With lower numbers first, info (0), keys (-10) and members (0) are sent as keys, info,
    // members. Retrieving uses the opposite order and puts the keys last.
    return this.namespace === SnodeNamespaces.ClosedGroupKeys ? -10 : 0;
  }
}

/**
 * Fixes the namespace to the group's keys, which is what gives this request the order -10.
 */
export class StoreGroupKeysSubRequest extends StoreGroupConfigSubRequest {
  constructor(args: StoreGroupConfigArguments) {
    // The namespace stands after the spread, so it wins even if `args` happens to carry another
    // one at run time.
    super({ ...args, namespace: SnodeNamespaces.ClosedGroupKeys });
  }
}

/**
 * Stores the group's info; its order is 0, so it follows the keys in a batch.
 */
export class StoreGroupInfoSubRequest extends StoreGroupConfigSubRequest {
  constructor(args: StoreGroupConfigArguments) {
    super({ ...args, namespace: SnodeNamespaces.ClosedGroupInfo });
  }
}

/**
 * Stores the group's member list, also after the keys.
 */
export class StoreGroupMembersSubRequest extends StoreGroupConfigSubRequest {
  constructor(args: StoreGroupConfigArguments) {
    super({ ...args, namespace: SnodeNamespaces.ClosedGroupMembers });
  }
}

/** Stores the message that tells removed members about their removal. */
export class StoreGroupRevokedRetrievableSubRequest extends StoreGroupConfigSubRequest {
  /**
   * Signed with the admin's key like the other configuration, although it carries a message.
   */
  constructor(args: StoreGroupConfigArguments) {
    super({ ...args, namespace: SnodeNamespaces.ClosedGroupRevokedRetrievableMessages });
  }
}

/** Returns true for messages whose sending state the user sees. */
export function isStoreUserInitiatedSubRequest(
  request: SnodeAPISubRequest,
): request is StoreUserMessageSubRequest | StoreGroupMessageSubRequest {
  // These two classes have the fields of `SentMessage`, so after this check a caller can read
  // `dbMessageIdentifier`. Configuration requests give false.
  return (
    request instanceof StoreUserMessageSubRequest || request instanceof StoreGroupMessageSubRequest
  );
}
