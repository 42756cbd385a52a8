/*
 * Turns two lists of token changes into one request that revokes and one that restores access. The
 * requests are only constructed here and get their signatures later, in `build`. A key that does
 * not belong to a 03 group rejects the returned promise.
 */
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { NetworkTime } from './network_time';
import { SubaccountRevokeSubRequest, SubaccountUnrevokeSubRequest } from './sub_requests/revoke';

interface RevokeChange {
  action: 'revoke_subaccount' | 'unrevoke_subaccount';
  tokenToRevokeHex: string;
}

export const SnodeAPIRevoke = { getRevokeSubaccountParams };

/**
 * Builds the requests that revoke and restore members' access to the group's swarm. Each is undefined if it
 * would contain no members.
 */
async function getRevokeSubaccountParams(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  {
    revokeChanges,
    unrevokeChanges,
  }: { revokeChanges: RevokeChange[]; unrevokeChanges: RevokeChange[] },
) {
  if (!PubKey.is03Pubkey(groupPk)) throw new Error('revokeSubaccountForGroup: not a 03 group');
  // `timestamp` is fixed here and becomes part of the signed text, so building a request again
  // signs the same time.
  const describe = (changes: RevokeChange[]) => ({
    groupPk,
    secretKey,
    timestamp: NetworkTime.now(),
    tokensHex: changes.map(({ tokenToRevokeHex }) => tokenToRevokeHex),
  });
  // The length checks are needed because the constructors throw for an empty token list.
  return {
    revokeSubRequest:
      revokeChanges.length > 0
        ? new SubaccountRevokeSubRequest(describe(revokeChanges))
        : undefined,
    unrevokeSubRequest:
      unrevokeChanges.length > 0
        ? new SubaccountUnrevokeSubRequest(describe(unrevokeChanges))
        : undefined,
  };
}
