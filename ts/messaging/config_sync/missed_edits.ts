/**
 * A chat is saved at once, our configuration a moment later. When the application ends in between, or the
 * worker that holds the configuration, an edit is in the database alone, and the next merge would undo it.
 * So the configuration gets it again. It knows which of its values came with a merge, and keeps those.
 */
import { UserUtils } from '../../identity/user';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { differs } from './apply/contacts';
import { VessaUtilContact } from './mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from './mirrors/convo_info_volatile';
import { VessaUtilUserGroups } from './mirrors/user_groups';

/** Before anything else is merged. */
export async function writeMissedEdits(): Promise<void> {
  const convos = new Map(
    ConvoHub.use()
      .getConversations()
      .map(convo => [convo.id, convo]),
  );
  await writeOurName(convos.get(UserUtils.getOurPubKeyStrFromCache()));
  const contacts = (await VessaUtilContact.fillCache()).filter(contact => {
    const convo = convos.get(contact.id);
    return convo && differs(convo, contact);
  });
  // the start waits for them, and there may be thousands
  await Promise.all(
    contacts.map(({ id }) => VessaUtilContact.insertContactFromDBIntoWrapperAndRefresh(id)),
  );
  for (const [convoId, priority] of await readPrioritiesOfGroups()) {
    const convo = convos.get(convoId);
    if (convo && (convo.get('priority') ?? 0) !== priority) {
      await VessaUtilUserGroups.insertGroupsFromDBIntoWrapperAndRefresh(convoId);
    }
  }
  for (const type of VessaUtilConvoInfoVolatile.getConvoInfoVolatileTypes()) {
    for (const [convoId, state] of await VessaUtilConvoInfoVolatile.refreshAllOfType(type)) {
      const convo = convos.get(convoId);
      if (convo && convo.isMarkedUnread() !== state.forcedUnread) {
        await VessaUtilConvoInfoVolatile.insertConvoFromDBIntoWrapperAndRefresh(convoId);
      }
    }
  }
}

async function writeOurName(convo: ConversationModel | undefined): Promise<void> {
  const name = convo?.getRealVessaUsername();
  const isNewer =
    convo && convo.getProfileUpdatedSeconds() > getCachedUserConfig().profileUpdatedSeconds;
  if (isNewer && name) await UserConfigWrapperActions.setNameTruncated(name);
}

async function readPrioritiesOfGroups(): Promise<Array<[convoId: string, priority: number]>> {
  const [groups, communities] = await Promise.all([
    UserGroupsWrapperActions.getAllGroups(),
    UserGroupsWrapperActions.getAllCommunities(),
  ]);
  return [
    ...groups.map(({ pubkeyHex, priority }): [string, number] => [pubkeyHex, priority]),
    ...communities.map(({ baseUrl, roomCasePreserved, priority }): [string, number] => [
      `${baseUrl}/${roomCasePreserved}`,
      priority,
    ]),
  ];
}
