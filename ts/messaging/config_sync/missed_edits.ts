/**
 * Writes changes of conversations to our configuration that are only in the database, because the application
 * ended or the worker crashed right after saving them. Otherwise the next merge would bring the old values
 * back.
 *
 * This can't undo newer changes of our other devices: the configuration ignores values that a merge has just
 * replaced.
 */
import type { ReadState } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { differs } from './apply/contacts';
import { hasOtherPriority } from './apply/priority';
import { hasOtherMark } from './apply/read_states';
import { VessaUtilContact } from './mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from './mirrors/convo_info_volatile';
import { VessaUtilUserGroups } from './mirrors/user_groups';

const NEVER_READ: ReadState = { lastReadTsMs: 0, forcedUnread: false };

/**
 * Adds those changes to our configuration that were only saved in the database. Call it before the first
 * merge.
 */
export async function writeMissedEdits(): Promise<void> {
  const convos = new Map(
    ConvoHub.use()
      .getConversations()
      .map(convo => [convo.id, convo]),
  );
  await writeOurName(convos.get(UserUtils.getOurPubKeyStrFromCache()));
  await writeMessageRequestSetting();
  const contacts = (await VessaUtilContact.fillCache()).filter(contact => {
    const convo = convos.get(contact.id);
    return convo && differs(convo, contact);
  });
  // In parallel, because the start waits for this and there may be thousands of contacts.
  await Promise.all(
    contacts.map(({ id }) => VessaUtilContact.insertContactFromDBIntoWrapperAndRefresh(id)),
  );
  for (const [convoId, priority] of await readPrioritiesOfGroups()) {
    const convo = convos.get(convoId);
    if (convo && hasOtherPriority(convo, priority)) {
      await VessaUtilUserGroups.insertGroupsFromDBIntoWrapperAndRefresh(convoId);
    }
  }
  await VessaUtilConvoInfoVolatile.fillCache();
  for (const convo of convos.values()) {
    const state = VessaUtilConvoInfoVolatile.getVolatileInfoCached(convo.id) ?? NEVER_READ;
    if (hasOtherMark(convo, state) || mayBeReadFurther(convo, state)) {
      await VessaUtilConvoInfoVolatile.insertConvoFromDBIntoWrapperAndRefresh(convo.id);
    }
  }
}

/**
 * Returns true if the user may have read more messages than our configuration says. This is only a quick
 * guess without a database query.
 */
function mayBeReadFurther(convo: ConversationModel, { lastReadTsMs }: ReadState): boolean {
  // If the newest message is ours, our other devices get a copy of it, and mark the messages before it as
  // read.
  const isNewestOfOthers = Boolean(convo.getLastMessage()) && !convo.getLastMessageStatus();
  return (
    isNewestOfOthers &&
    !convo.unreadDetails?.unreadCount &&
    (convo.getActiveAt() ?? 0) > lastReadTsMs
  );
}

/**
 * Writes to our configuration whether members of communities may send us message requests. Does nothing on a
 * new device, which first has to get this setting from the configuration.
 */
async function writeMessageRequestSetting(): Promise<void> {
  const isEnabled = Storage.get(SettingsKey.hasBlindedMsgRequestsEnabled);
  const known = getCachedUserConfig().enableBlindedMsgRequest;
  if (typeof isEnabled !== 'boolean' || typeof known !== 'boolean' || isEnabled === known) return;
  await UserConfigWrapperActions.setEnableBlindedMsgRequest(isEnabled);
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
