/*
 * Builds the requests that delete messages from our own swarm or a group's, either by namespace or
 * by hash. The constructors throw for an empty hash list and, for groups, for a missing admin key,
 * so `build` can rely on both. Signing waits until `build`, which hands the method and the
 * namespace or hashes to a signature helper and puts the result into the params. Building again
 * therefore signs again.
 */
import { UserUtils } from '../../../identity/user';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { isDevProd } from '../../../util/env_vars';
import { ed25519Str } from '../../../util/string';
import { SnodeNamespaces } from '../namespaces';
import { SnodeGroupSignature } from '../signature/snode_group_signature';
import { SnodeSignature } from '../signature/snode_signature';
import { refuseEmptyList, SnodeAPISubRequest } from './snode_api_sub_request';

interface GroupAdmin {
  groupPk: GroupPubkeyType;
  secretKey: Uint8Array | null;
}

/** Deletes everything from our own swarm. */
export class DeleteAllFromUserNodeSubRequest extends SnodeAPISubRequest<'delete_all'> {
  readonly namespace = 'all';

  constructor() {
    super('delete_all');
  }

  /**
   * Looked up at each access, so constructing the request does not yet need our key.
   */
  get destination() {
    return UserUtils.getOurPubKeyStrFromCache();
  }

  async build() {
    const { method, namespace } = this;
    // The namespace that goes to the signer must be the one in the params, so both are read from
    // the same field.
    const { pubkey, pubkey_ed25519, signature, timestamp } =
      await SnodeSignature.getSnodeSignatureParamsUs({ method, namespace });
    const params = {
      pubkey,
      pubkey_ed25519: pubkey_ed25519.toUpperCase(),
      signature,
      timestamp,
      namespace,
    };
    return { method, params };
  }

  loggingId() {
    return `${this.method}-${this.namespace}`;
  }
}

/**
 * Holds what the two group deletions share. They differ in the namespace and in the name that
 * error messages show.
 */
abstract class DeleteAllFromGroupSubRequest extends SnodeAPISubRequest<'delete_all'> {
  readonly destination: GroupPubkeyType;
  private readonly secretKey: Uint8Array;

  constructor(
    { groupPk, secretKey }: GroupAdmin,
    private readonly namespace: SnodeNamespaces.ClosedGroupMessages | 'all',
    kind: string,
  ) {
    super('delete_all');
    // Refuses null as well as a key of length zero, which is why the field below needs no null in
    // its type.
    if (!secretKey?.length) throw new Error(`${kind} needs an adminSecretKey`);
    this.destination = groupPk;
    this.secretKey = secretKey;
  }

  async build() {
    const { method, namespace, destination: pubkeyHex, secretKey } = this;
    // Without `authData`, only the admin's key is left to sign with.
    const group = { pubkeyHex, secretKey, authData: null };
    const signed = await SnodeGroupSignature.getSnodeGroupSignature({ method, namespace, group });
    return { method, params: { ...signed, namespace } };
  }

  loggingId() {
    return `${this.method}-${ed25519Str(this.destination)}-${this.namespace}`;
  }
}

/** Deletes the messages of a group but keeps its configuration. */
export class DeleteAllFromGroupMsgNodeSubRequest extends DeleteAllFromGroupSubRequest {
  constructor(admin: GroupAdmin) {
    super(admin, SnodeNamespaces.ClosedGroupMessages, 'DeleteAllFromGroupMsgNodeSubRequest');
  }
}

/** Deletes a group including its configuration. For developers only. */
export class DeleteAllFromGroupNodeSubRequest extends DeleteAllFromGroupSubRequest {
  constructor(admin: GroupAdmin) {
    super(admin, 'all', 'DeleteAllFromGroupNodeSubRequest');
    // Runs after the shared constructor, so a missing key is reported before a wrong kind of
    // build.
    if (!isDevProd()) {
      throw new Error('DeleteAllFromGroupNodeSubRequest can only be used on non-production build');
    }
  }
}

/**
 * Deletes the messages with the given hashes from our own swarm.
 */
export class DeleteHashesFromUserNodeSubRequest extends SnodeAPISubRequest<'delete'> {
  /**
   * Read once at construction, and `build` signs for this same key.
   */
  readonly destination = UserUtils.getOurPubKeyStrFromCache();
  readonly messagesHashes: string[];

  constructor({ messagesHashes }: { messagesHashes: string[] }) {
    super('delete');
    refuseEmptyList(messagesHashes, 'DeleteHashesFromUserNodeSubRequest');
    this.messagesHashes = messagesHashes;
  }

  async build() {
    const { method, messagesHashes, destination } = this;
    // The list that is sent is the one the signer returns with its signature, not the field
    // itself.
    const { pubkey, pubkey_ed25519, signature, messages } =
      await SnodeSignature.getSnodeSignatureByHashesParams({
        method,
        messagesHashes,
        pubkey: destination,
      });
    return { method, params: { pubkey, pubkey_ed25519, signature, messages } };
  }

  loggingId() {
    return `${this.method}-us`;
  }
}

/**
 * Deletes the messages with the given hashes from a group's swarm, which takes the admin's key.
 */
export class DeleteHashesFromGroupNodeSubRequest extends SnodeAPISubRequest<'delete'> {
  readonly destination: GroupPubkeyType;
  readonly messagesHashes: string[];
  private readonly secretKey: Uint8Array;

  constructor({ messagesHashes, groupPk, secretKey }: GroupAdmin & { messagesHashes: string[] }) {
    super('delete');
    if (!secretKey?.length) {
      throw new Error('DeleteHashesFromGroupNodeSubRequest needs a secretKey');
    }
    // The group's key only adds a short name to the logged warning; the thrown message does not
    // contain it.
    refuseEmptyList(messagesHashes, 'DeleteHashesFromGroupNodeSubRequest', groupPk);
    this.destination = groupPk;
    this.messagesHashes = messagesHashes;
    this.secretKey = secretKey;
  }

  async build() {
    const { method, messagesHashes, destination: pubkeyHex, secretKey } = this;
    // The signer returns the complete params, so nothing is added to them here.
    const params = await SnodeGroupSignature.getGroupSignatureByHashesParams({
      method,
      messagesHashes,
      group: { pubkeyHex, secretKey },
    });
    return { method, params };
  }

  loggingId() {
    return `${this.method}-${ed25519Str(this.destination)}`;
  }
}
