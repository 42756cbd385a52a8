import { makeTestAccount } from '../../../data/testing/test_account';
import { UserUtils } from '../../../identity/user';
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';

/** Creates a group with us as its admin and one other member. Returns the keys and credentials of both. */
export async function createTestGroup() {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  await UserGroupsWrapperActions.init(privKeyBytes, null);
  const { admin, groupPk, secretKey } = await createEmptyGroup();
  await MetaGroupWrapperActions.keyRekey(groupPk);
  const memberId = (await makeTestAccount(2)).accountId as PubkeyType;
  const authData = await MetaGroupWrapperActions.makeSwarmSubAccount(groupPk, memberId);
  return {
    groupPk,
    secretKey,
    admin,
    member: { ...admin, secretKey: null, authData },
    memberId,
    memberToken: await MetaGroupWrapperActions.swarmSubAccountToken(groupPk, memberId),
  };
}

/** Creates a group that has no members and no keys for messages yet. We have its secret key. */
export async function createEmptyGroup() {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  const admin = await UserGroupsWrapperActions.createGroup();
  const groupPk = admin.pubkeyHex as GroupPubkeyType;
  const secretKey = admin.secretKey as Uint8Array;
  await MetaGroupWrapperActions.init(groupPk, {
    groupEd25519Pubkey: secretKey.slice(32),
    groupEd25519Secretkey: secretKey,
    userEd25519Secretkey: privKeyBytes,
    metaDumped: null,
  });
  return { admin, groupPk, secretKey };
}
