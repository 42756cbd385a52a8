/** Revokes members' access to a group's swarm, or restores it. */
import { concat } from '../../../../zuvodizu/crypto/bytes';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { ed25519Str, fromHexToArray } from '../../../util/string';
import { toUtf8 } from '../signature/signature_shared';
import { SnodeGroupSignature } from '../signature/snode_group_signature';
import { SnodeAPISubRequest } from './snode_api_sub_request';

/**
 * These names are sent as the method and also open the signed text.
 */
type RevokeMethod = 'revoke_subaccount' | 'unrevoke_subaccount';

interface RevokeArguments {
  groupPk: GroupPubkeyType;
  /** When the access was changed. Stays the same if the request is repeated. */
  timestamp: number;
  /** The access tokens, one for each member. */
  tokensHex: string[];
  /**
   * May be null at construction. `sign` refuses a missing or empty key, so that error appears only
   * in `build`.
   */
  secretKey: Uint8Array | null;
}

/**
 * Holds the data, the check for tokens and the signing for both directions. The subclasses fix the
 * method and send the tokens under the field name that belongs to it.
 */
abstract class AbstractRevokeSubRequest<
  Method extends RevokeMethod,
> extends SnodeAPISubRequest<Method> {
  readonly destination: GroupPubkeyType;
  readonly timestamp: number;
  readonly tokensHex: string[];
  private readonly secretKey: Uint8Array | null;

  constructor(method: Method, { groupPk, timestamp, tokensHex, secretKey }: RevokeArguments) {
    super(method);
    if (tokensHex.length === 0) {
      throw new Error('AbstractRevokeSubRequest needs at least one token to do a change');
    }
    this.destination = groupPk;
    this.timestamp = timestamp;
    this.tokensHex = tokensHex;
    this.secretKey = secretKey;
  }

  loggingId() {
    return `${this.method}-${ed25519Str(this.destination)}`;
  }

  /**
   * Signs the method and the decimal timestamp as UTF-8 text, followed by the raw bytes of the
   * tokens. With timestamp 1000 and the tokens 'ab12' and 'cd34', that is the text
   * 'revoke_subaccount1000' and then the bytes ab 12 cd 34.
   */
  protected async sign(): Promise<string> {
    const { method, timestamp, tokensHex, secretKey } = this;
    if (!secretKey?.length) throw new Error('we need an admin secretKey');
    // The tokens are joined without a separator, so their order counts and must be the order in
    // which they are sent.
    const data = concat(toUtf8(`${method}${timestamp}`), fromHexToArray(tokensHex.join('')));
    return (await SnodeGroupSignature.signDataWithAdminSecret(data, { secretKey })).signature;
  }
}

export class SubaccountRevokeSubRequest extends AbstractRevokeSubRequest<'revoke_subaccount'> {
  constructor(args: RevokeArguments) {
    super('revoke_subaccount', args);
  }

  async build() {
    // The tokens are sent as hex although their bytes are signed.
    const { method, destination: pubkey, tokensHex: revoke, timestamp } = this;
    return { method, params: { pubkey, signature: await this.sign(), revoke, timestamp } };
  }
}

export class SubaccountUnrevokeSubRequest extends AbstractRevokeSubRequest<'unrevoke_subaccount'> {
  constructor(args: RevokeArguments) {
    super('unrevoke_subaccount', args);
  }

  async build() {
    // Differs from revoking in the field name of the tokens and, through `method`, in the signed
    // text, so the two signatures are not interchangeable.
    const { method, destination: pubkey, tokensHex: unrevoke, timestamp } = this;
    return { method, params: { pubkey, signature: await this.sign(), unrevoke, timestamp } };
  }
}
