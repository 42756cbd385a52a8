/*
 * Builds the requests that change or read the expiry of messages, which are named by their hashes.
 * An empty hash list is refused at construction, and signing happens in `build`. For a change, the
 * direction goes to the signer and, through `makeFlag`, into the params, so both must come from
 * the same `change`. Reading expiries signs the current time instead.
 */
import { UserUtils } from '../../../identity/user';
import { ed25519Str } from '../../../util/string';
import {
  type GroupDetailsNeededForSignature,
  SnodeGroupSignature,
} from '../signature/snode_group_signature';
import {
  type ExpiryChange,
  type ShortenOrExtend,
  SnodeSignature,
} from '../signature/snode_signature';
import { refuseEmptyList, SnodeAPISubRequest } from './snode_api_sub_request';

/** Changes the expiry of messages in our own swarm. */
export class UpdateExpiryOnNodeUserSubRequest extends SnodeAPISubRequest<'expire'> {
  constructor(readonly change: ExpiryChange) {
    super('expire');
    refuseEmptyList(change.messagesHashes, 'UpdateExpiryOnNodeUserSubRequest');
  }

  get destination() {
    return UserUtils.getOurPubKeyStrFromCache();
  }

  async build() {
    const { method, destination: pubkey } = this;
    const { messagesHashes: messages, expiryMs: expiry, shortenOrExtend } = this.change;
    // What the signer calls `timestamp` is the new expiry here, not the current time. The `pubkey`
    // it returns is our ed25519 key, hence the renaming next to the account's own `pubkey`.
    const { pubkey: pubkey_ed25519, signature } =
      await SnodeSignature.generateUpdateExpiryOurSignature({
        shortenOrExtend,
        timestamp: expiry,
        messagesHashes: messages,
      });
    const flag = makeFlag(shortenOrExtend);
    return { method, params: { pubkey, pubkey_ed25519, signature, messages, expiry, ...flag } };
  }

  loggingId() {
    return `${this.method}-us`;
  }
}

export class UpdateExpiryOnNodeGroupSubRequest extends SnodeAPISubRequest<'expire'> {
  readonly change: ExpiryChange;
  private readonly group: GroupDetailsNeededForSignature;

  /**
   * Takes the group's details out of the arguments, so that `change` keeps only what describes the
   * new expiry.
   */
  constructor({
    groupDetailsNeededForSignature,
    ...change
  }: ExpiryChange & { groupDetailsNeededForSignature: GroupDetailsNeededForSignature }) {
    super('expire');
    this.change = change;
    this.group = groupDetailsNeededForSignature;
    // Must come after `group` is set, because the `destination` getter reads the key from it.
    refuseEmptyList(change.messagesHashes, 'UpdateExpiryOnNodeGroupSubRequest', this.destination);
  }

  get destination() {
    return this.group.pubkeyHex;
  }

  async build() {
    const { method, change, group } = this;
    // Whatever the signer returns is spread last into the params, so its fields win over those of
    // the same name.
    const signed = await SnodeGroupSignature.generateUpdateExpiryGroupSignature({
      ...change,
      group,
    });
    const { messagesHashes: messages, shortenOrExtend } = change;
    return { method, params: { messages, ...makeFlag(shortenOrExtend), ...signed } };
  }

  loggingId() {
    return `${this.method}-${ed25519Str(this.destination)}`;
  }
}

export class GetExpiriesFromNodeSubRequest extends SnodeAPISubRequest<'get_expiries'> {
  private readonly messagesHashes: string[];
  /**
   * A function instead of a number, so that a request that is built again gets the time of that
   * moment.
   */
  private readonly getNow: () => number;

  constructor({ messagesHashes, getNow }: { messagesHashes: string[]; getNow: () => number }) {
    super('get_expiries');
    refuseEmptyList(messagesHashes, 'GetExpiriesFromNodeSubRequest');
    this.messagesHashes = messagesHashes;
    this.getNow = getNow;
  }

  get destination() {
    return UserUtils.getOurPubKeyStrFromCache();
  }

  async build() {
    const { method, destination: pubkey, messagesHashes: messages } = this;
    // Read once, because the time that is signed must equal the time that is sent.
    const timestamp = this.getNow();
    const { pubkey_ed25519, signature } = await SnodeSignature.generateGetExpiriesOurSignature({
      timestamp,
      messageHashes: messages,
    });
    const params = {
      pubkey,
      pubkey_ed25519: pubkey_ed25519.toUpperCase(),
      signature,
      messages,
      timestamp,
    };
    return { method, params };
  }

  loggingId() {
    return `${this.method}-us`;
  }
}

/**
 * Returns the flag that allows a node only to shorten or only to extend the expiry. Without it, both are
 * allowed.
 */
function makeFlag(shortenOrExtend: ShortenOrExtend) {
  // The value itself becomes the name of the field: 'extend' gives { extend: true }. An empty
  // value gives {}, which adds nothing when spread into the params.
  return shortenOrExtend ? { [shortenOrExtend]: true } : {};
}
