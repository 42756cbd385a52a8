/** Signs requests to a group's swarm: with the group's key if we are an admin, else as a member. */
import type { UserGroup } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { PreConditionFailed } from '../../../util/errors';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { NetworkTime } from '../network_time';
import { getGroupInviteMessage, getGroupPromoteMessage } from './group_rights';
import { SignatureShared, signWithEd25519, type TimedRequest, toUtf8 } from './signature_shared';
import { type ExpiryChange, writeExpiryChange } from './snode_signature';

/** Admins have a `secretKey`, members `authData`. An empty array counts as missing. */
export type GroupDetailsNeededForSignature = Pick<
  UserGroup,
  'pubkeyHex' | 'secretKey' | 'authData'
>;

/**
 * The functions below can be named here before their definitions because function declarations are
 * hoisted.
 */
export const SnodeGroupSignature = {
  getSnodeGroupSignature,
  getGroupSignatureByHashesParams,
  generateUpdateExpiryGroupSignature,
  signDataWithAdminSecret,
  getGroupInviteMessage,
  getGroupPromoteMessage,
};

/**
 * Signs a request that contains the current time. The admin's key wins if both credentials are
 * present; without it, a member's `authData` is used.
 */
async function getSnodeGroupSignature({
  group,
  ...request
}: TimedRequest & { group: GroupDetailsNeededForSignature | null }) {
  if (!group) throw new Error('getSnodeGroupSignature: we need GroupDetailsNeededForSignature');
  const { pubkeyHex: pubkey, secretKey, authData } = group;
  // The length is checked because an empty array is truthy and would otherwise be taken as a key.
  if (secretKey?.length) {
    const signed = await SignatureShared.getSnodeSignatureShared({
      ...request,
      privKey: secretKey,
    });
    return { ...signed, pubkey };
  }
  // Stands after the admin's branch, so it stops only those without the key, even if they have
  // valid `authData`.
  if (request.method === 'delete_all') {
    throw new Error('getSnodeGroupSignature: delete_all needs an adminSecretKey');
  }
  if (!authData?.length) {
    throw new Error('getSnodeGroupSignature: needs either groupSecretKey or authData');
  }
  // The text and its timestamp must come from the same call. For `retrieve` in namespace 11 at
  // 1700000000000, the text is `retrieve111700000000000`, and the request must state exactly that
  // time for the signature to match.
  const { toSign, signatureTimestamp } =
    SignatureShared.getVerificationDataForStoreRetrieve(request);
  const signed = await signAsMember(pubkey, toSign, authData);
  return { ...signed, timestamp: signatureTimestamp, pubkey };
}

/** Signs an admin's request to delete messages. The signature covers the hashes, but not the timestamp. */
async function getGroupSignatureByHashesParams({
  messagesHashes,
  method,
  group,
}: {
  messagesHashes: string[];
  method: 'delete';
  group: Pick<GroupDetailsNeededForSignature, 'pubkeyHex' | 'secretKey'>;
}) {
  // Membership isn't enough here: `authData` isn't even part of the accepted type.
  if (!group.secretKey?.length) {
    throw new Error('getSnodeGroupSignatureByHashesParams needs admin secretKey  set');
  }
  // The hashes are joined without separators in the given order, so `a` and `b` give `deleteab`.
  // The same list is returned as `messages`, and its order must be kept when sending.
  const text = `${method}${messagesHashes.join('')}`;
  const signature = await signWithEd25519(
    text,
    group.secretKey,
    'getSnodeGroupSignatureByHashesParams',
  );
  return {
    signature,
    pubkey: group.pubkeyHex,
    messages: messagesHashes,
    timestamp: NetworkTime.now(),
  };
}

/**
 * Signs a change of expiry as admin or member. Both sign the same text, which contains the new
 * expiry instead of the current time, so the returned `expiry` must be sent unchanged.
 */
async function generateUpdateExpiryGroupSignature({
  group,
  ...change
}: ExpiryChange & { group: GroupDetailsNeededForSignature | null }) {
  // Catches a missing group as well as an empty key, before anything is signed.
  if (!group?.pubkeyHex) {
    throw new PreConditionFailed('generateUpdateExpiryGroupSignature groupPk is empty');
  }
  const { pubkeyHex: pubkey, secretKey, authData } = group;
  const { expiryMs: expiry } = change;
  const text = writeExpiryChange(change);
  if (secretKey?.length) {
    const signature = await signWithEd25519(text, secretKey, 'generateUpdateExpiryGroupSignature');
    return { signature, expiry, pubkey };
  }
  if (!authData?.length) {
    throw new Error(
      'generateUpdateExpiryGroupSignature: needs either the admin secretKey or authData',
    );
  }
  // Members sign bytes, so the text is converted here, while `signWithEd25519` converts strings
  // itself.
  return { ...(await signAsMember(pubkey, toUtf8(text), authData)), expiry, pubkey };
}

/**
 * Signs any data as given, without adding a method or time. There is no way for members: a missing
 * group and a missing key each throw their own error.
 */
async function signDataWithAdminSecret(
  data: string | Uint8Array,
  group: Pick<GroupDetailsNeededForSignature, 'secretKey'> | null,
) {
  if (!group) throw new Error('signDataWithAdminSecret group was not found');
  if (!group.secretKey?.length) throw new Error('groupSecretKey is empty');
  return { signature: await signWithEd25519(data, group.secretKey, 'signDataWithAdminSecret') };
}

/** Signs with our credentials. The signature shows that we are a member, but not which one. */
function signAsMember(groupPk: string, toSign: Uint8Array, authData: Uint8Array) {
  // The cast checks nothing at run time, so callers must pass the key of a group.
  return MetaGroupWrapperActions.swarmSubaccountSign(groupPk as GroupPubkeyType, toSign, authData);
}
