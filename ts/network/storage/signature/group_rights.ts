/** How an admin hands rights to another account. Each record is what the message for it is made of. */

import { UserUtils } from '../../../identity/user';
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import { fromBase64ToArray } from '../../../util/string';
import { uuidV4 } from '../../../util/uuid';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { NetworkTime } from '../network_time';
import { signWithEd25519 } from './signature_shared';

interface NewRights {
  groupPk: GroupPubkeyType;
  groupName: string;
  /** the group's, of 64 bytes */
  secretKey: Uint8Array;
  member: PubkeyType;
}

const SEED_BYTES = 32;

/** Carries the member's credentials for the group's swarm. */
export async function getGroupInviteMessage({ groupPk, groupName, secretKey, member }: NewRights) {
  if (UserUtils.isUsFromCache(member)) {
    throw new Error('getGroupInviteMessage: we cannot invite ourselves');
  }
  const createAtNetworkTimestamp = NetworkTime.now();
  // the invitee checks it against the time at which the message says it was sent
  const text = `INVITE${member}${createAtNetworkTimestamp}`;
  return {
    groupPk,
    groupName,
    createAtNetworkTimestamp,
    adminSignature: fromBase64ToArray(
      await signWithEd25519(text, secretKey, 'getGroupInviteMessage'),
    ),
    memberAuthData: await MetaGroupWrapperActions.makeSwarmSubAccount(groupPk, member),
    ...(await describeSender()),
  };
}

/** Carries what the group's own key is made of, so it needs no signature. */
export async function getGroupPromoteMessage({ groupPk, groupName, secretKey, member }: NewRights) {
  if (UserUtils.isUsFromCache(member)) {
    throw new Error('getGroupPromoteMessage: we cannot promote ourselves');
  }
  return {
    groupPk,
    groupName,
    createAtNetworkTimestamp: NetworkTime.now(),
    groupIdentitySeed: secretKey.slice(0, SEED_BYTES),
    ...(await describeSender()),
  };
}

/** Such messages never disappear. */
async function describeSender() {
  return {
    userProfile: await UserUtils.getOurProfile(),
    expirationType: 'unknown' as const,
    expireTimer: 0,
    dbMessageIdentifier: uuidV4(),
  };
}
