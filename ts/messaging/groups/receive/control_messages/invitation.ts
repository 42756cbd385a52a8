/*
 * Checks a received group invitation and turns it into an entry in our configuration and a visible
 * conversation. Signature, credentials and age are checked before anything is stored, so a dropped
 * invitation creates no conversation. The entry is then saved, announced and written to the
 * database. The group is polled and the invitation answered only if the user doesn't have to
 * accept first.
 */
import type { PellamService } from '../../../../../protos';
import { UserUtils } from '../../../../identity/user';
import { PubKey, type PubkeyType } from '../../../../shared/pub_key';
import { cleanForeignName } from '../../../../util/foreign_text';
import { log } from '../../../../util/logger';
import { ed25519Str } from '../../../../util/string';
import { UserGroupsWrapperActions } from '../../../../webworker/wrappers/user_groups';
import { initGroupObject } from '../../../config_sync/group_objects';
import { saveDumpsToDb, saveOurDumps } from '../../../config_sync/save_dumps';
import { BlockedNumberController } from '../../../conversations/blocked_contacts';
import { pollAndAnswer } from '../../invite_response';
import { refreshGroupDetailsFromWrapper } from '../../loaded_groups';
import {
  announceConversation,
  getInitializedGroupObject,
  isOutdated,
  showConversation,
} from './join';
import { verifySig } from './verify_sig';

/** Joins immediately if a contact invites us. Otherwise the user has to accept the invitation. */
export async function handleGroupUpdateInviteMessage(
  invitation: PellamService.IGroupUpdateInviteMessage,
  author: PubkeyType,
  { signatureTimestamp, orderTime }: { signatureTimestamp: number; orderTime: number },
): Promise<void> {
  const { groupVessaId: groupPk, name, memberAuthData, adminSignature } = invitation;
  if (!PubKey.is03Pubkey(groupPk)) return;
  if (BlockedNumberController.isBlocked(author)) {
    log.info(`received invite to group ${ed25519Str(groupPk)} by blocked user. Dropping`);
    return;
  }
  // Contains our own id, so an invitation signed for somebody else fails the check.
  const text = `INVITE${UserUtils.getOurPubKeyStrFromCache()}${signatureTimestamp}`;
  if (!(await verifySig(text, adminSignature, groupPk))) {
    log.warn('received group invite with invalid signature. dropping');
    return;
  }
  const arrival = { groupPk, groupName: cleanForeignName(name), author, sentAt: orderTime };
  const credentials = memberAuthData ?? new Uint8Array();
  if (!(await UserGroupsWrapperActions.areCredentialsValid(groupPk, credentials))) {
    log.warn('received group invite with invalid credentials. dropping');
    return;
  }
  if (await isOutdated(arrival)) return;
  // Must precede the next step, which would silently skip the approval and the join time if the
  // conversation didn't exist.
  await showConversation(arrival);
  const { group, wasKicked } = await getInitializedGroupObject(arrival, null);
  // The built entry still has the former authData, or null for a new group, so the checked
  // credentials replace it.
  await UserGroupsWrapperActions.setGroup({ ...group, authData: credentials });
  await UserGroupsWrapperActions.markGroupInvited(groupPk);
  await announceConversation(groupPk, wasKicked);
  await initGroupObject(group);
  await saveOurDumps();
  await saveDumpsToDb(groupPk);
  await refreshGroupDetailsFromWrapper({ groupPk });
  if (group.invitePending) return;
  // Not awaited, so a failure here is only logged and the saved group stays.
  pollAndAnswer(groupPk).catch(error => {
    log.warn(`could not answer the invitation to ${ed25519Str(groupPk)}:`, error);
  });
}
