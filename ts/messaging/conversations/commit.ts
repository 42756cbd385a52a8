/** Saves changed conversations in the database and in our configuration, and then updates the screens. */
import isEmpty from 'lodash/isEmpty.js';
import pickBy from 'lodash/pickBy.js';
import { Data } from '../../data/data';
import type { ConversationAttributes } from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { perfEnd, perfStart } from '../../util/performance';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { getContactCached } from '../config_sync/mirrors/cached_contacts';
import { VessaUtilContact } from '../config_sync/mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import { VessaUtilUserGroups } from '../config_sync/mirrors/user_groups';
import { privateSet } from '../model_friends';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';
import { refreshInMemoryDetails } from './unread_details';

export const Convo = { commitConversationAndRefreshWrapper };

const savesUnderWay = new Map<string, Promise<unknown>>();

/** Saves the current state of the conversation with this id. */
function commitConversationAndRefreshWrapper(id: string): Promise<void> {
  return trackSave(id, saveAndMirror(id));
}

/** Makes `readAfterSaves` wait for this save of a conversation. Returns `save`. */
export function trackSave(id: string, save: Promise<void>): Promise<void> {
  const all = Promise.allSettled([savesUnderWay.get(id), save]).then(() => {
    if (savesUnderWay.get(id) === all) savesUnderWay.delete(id);
  });
  savesUnderWay.set(id, all);
  return save;
}

/** Calls `read` once all running saves of the conversation have reached the configuration. */
export async function readAfterSaves<Value>(id: string, read: () => Promise<Value>) {
  for (;;) {
    await savesUnderWay.get(id);
    const value = await read();
    if (!savesUnderWay.has(id)) return value;
  }
}

async function saveAndMirror(id: string): Promise<void> {
  const convo = ConvoHub.use().get(id);
  if (!convo) return;
  const mark = `conversationCommit-${id}`;
  perfStart(mark);
  const details = await Data.saveConversation(convo.cloneAttributes());
  await refreshInMemoryDetails(convo, details);
  const keptOtherwise = await mirror(convo);
  perfEnd(mark, 'conversationCommit');
  if (!isEmpty(keptOtherwise)) {
    convo[privateSet](keptOtherwise);
    await saveAndMirror(id);
    return;
  }
  convo.triggerUIRefresh();
}

/**
 * Writes the conversation to our configuration, which keeps newer values of our other devices. Returns the
 * values that it contains now. The caller must store them in the conversation, or its next change would be
 * ignored.
 */
async function mirror(convo: ConversationModel): Promise<Partial<ConversationAttributes>> {
  const written = { ...convo.attributes };
  let kept: Partial<ConversationAttributes> = {};
  if (VessaUtilContact.isContactToStoreInWrapper(convo)) {
    await VessaUtilContact.insertContactFromDBIntoWrapperAndRefresh(convo.id);
    const contact = getContactCached(convo.id);
    if (contact) {
      const { priority, approved, approvedMe } = contact;
      kept = { priority, isApproved: approved, didApproveMe: approvedMe };
    }
  }
  if (VessaUtilUserGroups.isUserGroupToStoreInWrapper(convo)) {
    await VessaUtilUserGroups.insertGroupsFromDBIntoWrapperAndRefresh(convo.id);
    const group = await readGroup(convo);
    if (group) kept = { priority: group.priority };
  }
  if (VessaUtilConvoInfoVolatile.isConvoToStoreInWrapper(convo)) {
    await VessaUtilConvoInfoVolatile.insertConvoFromDBIntoWrapperAndRefresh(convo.id);
  }
  return pickBy(kept, (value, key) => {
    const field = key as keyof typeof kept;
    // Skip fields that were changed while this commit was running: another commit saves them.
    return value !== written[field] && convo.get(field) === written[field];
  });
}

async function readGroup(
  convo: ConversationModel,
): Promise<{ priority: number } | null | undefined> {
  if (PubKey.is03Pubkey(convo.id)) return UserGroupsWrapperActions.getCachedGroup(convo.id);
  if (!convo.isOpenGroupV2()) return null;
  try {
    return await VessaUtilUserGroups.getCommunityByConvoIdNotCached(convo.id);
  } catch (error) {
    log.warn(`reading ${convo.id} from the configuration failed:`, error);
    return null;
  }
}
