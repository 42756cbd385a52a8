/**
 * Builds the messages with which an admin invites or promotes members. Each function returns the message's
 * fields.
 */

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
  /** The group's secret key of 64 bytes. */
  secretKey: Uint8Array;
  member: PubkeyType;
}

const SEED_BYTES = 32;

/** Returns the fields of an invitation, with the member's credentials for the group's swarm. */
export async function getGroupInviteMessage({ groupPk, groupName, secretKey, member }: NewRights) {
  if (UserUtils.isUsFromCache(member)) {
    throw new Error('getGroupInviteMessage: we cannot invite ourselves');
  }
  const createAtNetworkTimestamp = NetworkTime.now();
  // The invitee checks the signature with the time of the message, so both must contain the same time.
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

/**
 * Returns the fields of a promotion. It needs no signature, because it contains the seed of the group's key,
 * which only admins know.
 */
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

/**
 * Returns the fields that invitations and promotions have in common: our profile, a new id, and no timer for
 * disappearing messages.
 */
async function describeSender() {
  return {
    userProfile: await UserUtils.getOurProfile(),
    expirationType: 'unknown' as const,
    expireTimer: 0,
    dbMessageIdentifier: uuidV4(),
  };
}
