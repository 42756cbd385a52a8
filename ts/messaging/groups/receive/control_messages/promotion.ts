/*
 * Derives a group's id and admin key from a received seed and stores them in our list of groups.
 * The author and the age are checked before anything is stored. A failure to load the key into the
 * group's configuration doesn't stop the rest. Polling starts again only if the user doesn't have
 * to accept first.
 */
import type { PellamService } from '../../../../../protos';
import { getSodiumRenderer } from '../../../../identity';
import type { GroupPubkeyType, PubkeyType } from '../../../../shared/pub_key';
import { cleanForeignName } from '../../../../util/foreign_text';
import { log } from '../../../../util/logger';
import { ed25519Str, toHex } from '../../../../util/string';
import { MetaGroupWrapperActions } from '../../../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../../../webworker/wrappers/user_groups';
import { initGroupObject } from '../../../config_sync/group_objects';
import { saveDumpsToDb, saveOurDumps } from '../../../config_sync/save_dumps';
import { BlockedNumberController } from '../../../conversations/blocked_contacts';
import { resetLastHashesForConversation } from '../../../conversations/reset_last_hashes';
import { getSwarmPollingInstance } from '../../../receiving/polling/swarm_poller';
import { refreshGroupDetailsFromWrapper } from '../../loaded_groups';
import {
  announceConversation,
  getInitializedGroupObject,
  isOutdated,
  showConversation,
} from './join';

/** Makes us an admin. The message contains the seed of the group's key, which only admins have. */
export async function handleGroupUpdatePromoteMessage(
  { groupIdentitySeed, name }: PellamService.IGroupUpdatePromoteMessage,
  author: PubkeyType,
  sentAt: number,
): Promise<void> {
  const sodium = await getSodiumRenderer();
  // The message names no group: its id follows from the seed, so the key always fits the group. A
  // missing seed becomes an empty array, and sodium throws on that length.
  const keys = sodium.crypto_sign_seed_keypair(groupIdentitySeed ?? new Uint8Array());
  const groupPk: GroupPubkeyType = `03${toHex(keys.publicKey)}`;
  if (BlockedNumberController.isBlocked(author)) {
    log.info(`received promote to group ${ed25519Str(groupPk)} by blocked user. Dropping`);
    return;
  }
  const arrival = { groupPk, groupName: cleanForeignName(name), author, sentAt };
  if (await isOutdated(arrival)) return;
  await showConversation(arrival);
  // Passing the key makes this stricter than an invitation: if we had deleted the group, the new
  // entry stays pending even if an approved contact promotes us.
  const { group, wasKicked } = await getInitializedGroupObject(arrival, keys.privateKey);
  await UserGroupsWrapperActions.setGroup(group);
  // The configuration still says that we were removed, but the new key makes us a member again.
  if (wasKicked) await UserGroupsWrapperActions.markGroupInvited(groupPk);
  await announceConversation(groupPk, wasKicked);
  // The entry already holds the key, so after a failure it is still saved below, and
  // acceptPromotion tries to load the key again after a later merge.
  try {
    await initGroupObject(group);
    await MetaGroupWrapperActions.loadAdminKeys(groupPk, keys.privateKey);
    await saveDumpsToDb(groupPk);
  } catch (error) {
    log.warn(`could not load the admin key of ${ed25519Str(groupPk)}:`, error);
  }
  await saveOurDumps();
  await refreshGroupDetailsFromWrapper({ groupPk });
  if (group.invitePending) return;
  // Poll all messages again, since admins can read more of them.
  await resetLastHashesForConversation(groupPk);
  getSwarmPollingInstance().addGroupId(groupPk);
}
