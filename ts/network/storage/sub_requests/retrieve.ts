/*
 * Builds the requests that fetch the messages of one namespace from our own swarm or a group's.
 * The base class keeps what to fetch, while the subclasses know whose swarm to ask and how to
 * sign. Several namespaces take several requests, and `requestOrder` tells where each belongs in a
 * batch.
 */
import { UserUtils } from '../../../identity/user';
import {
  type GroupNamespace,
  SnodeNamespace,
  SnodeNamespaces,
  type UserConfigNamespace,
} from '../namespaces';
import {
  type GroupDetailsNeededForSignature,
  SnodeGroupSignature,
} from '../signature/snode_group_signature';
import { SnodeSignature } from '../signature/snode_signature';
import { SnodeAPISubRequest } from './snode_api_sub_request';

/**
 * The type parameter lets each subclass accept only the namespaces that its kind of swarm has.
 */
interface RetrieveArguments<Namespace extends SnodeNamespaces> {
  namespace: Namespace;
  /** The hash of the newest message that we have; empty to get all. */
  last_hash: string;
  /**
   * The most that this namespace may return. A negative number is a share of the largest possible answer: −3
   * means a third.
   */
  max_size: number;
}

abstract class RetrieveSubRequest<
  Namespace extends SnodeNamespaces,
> extends SnodeAPISubRequest<'retrieve'> {
  readonly namespace: Namespace;
  readonly last_hash: string;
  readonly max_size: number;

  constructor({ namespace, last_hash, max_size }: RetrieveArguments<Namespace>) {
    super('retrieve');
    this.namespace = namespace;
    this.last_hash = last_hash;
    this.max_size = max_size;
  }

  loggingId() {
    // Names the namespace by its role but leaves out whose swarm it is.
    return `${this.method}-${SnodeNamespace.toRole(this.namespace)}`;
  }
}

export class RetrieveUserSubRequest extends RetrieveSubRequest<
  SnodeNamespaces.Default | UserConfigNamespace
> {
  get destination() {
    return UserUtils.getOurPubKeyStrFromCache();
  }

  async build() {
    // Only the method and the namespace go to the signer; `last_hash` and `max_size` are sent
    // beside the signature.
    const { method, namespace, last_hash, max_size } = this;
    const { pubkey, pubkey_ed25519, signature, timestamp } =
      await SnodeSignature.getSnodeSignatureParamsUs({ method, namespace });
    const signed = { pubkey, pubkey_ed25519, signature, timestamp };
    return { method, params: { namespace, ...signed, last_hash, max_size } };
  }
}

export class RetrieveGroupSubRequest extends RetrieveSubRequest<GroupNamespace> {
  private readonly group: GroupDetailsNeededForSignature;

  constructor({
    groupDetailsNeededForSignature,
    ...rest
  }: RetrieveArguments<GroupNamespace> & {
    groupDetailsNeededForSignature: GroupDetailsNeededForSignature | null;
  }) {
    super(rest);
    // The argument may be null, but the field may not, so `destination` and `build` can read the
    // group without a check.
    if (!groupDetailsNeededForSignature) {
      throw new Error('groupDetailsNeededForSignature is required');
    }
    this.group = groupDetailsNeededForSignature;
  }

  get destination() {
    return this.group.pubkeyHex;
  }

  async build() {
    const { method, namespace, group, last_hash, max_size } = this;
    // The group's details are passed on whole, so choosing between its credentials is left to the
    // signer.
    const signed = await SnodeGroupSignature.getSnodeGroupSignature({ method, namespace, group });
    return { method, params: { namespace, ...signed, last_hash, max_size } };
  }

  /** Retrieves the group's encryption keys last, so that they can decrypt everything retrieved before. */
  override requestOrder() {
    // With lower numbers first, keys (10), messages (0) and info (0) are sent as messages, info,
    // keys.
    return this.namespace === SnodeNamespaces.ClosedGroupKeys ? 10 : 0;
  }
}
