/** Changes that admins make for the whole group: its name, its description, and clearing its messages. */
import type { GroupInfo } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { PreConditionFailed } from '../../util/errors';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { ConvoHub } from '../conversations/registry';
import { checkIsLoaded, getGroupToChange, getGroupWithKey } from './admin';
import { announceInfoChange } from './announce_info';
import { applyCutOffs, holdCutOffs, runClearing } from './cut_offs';
import { refreshGroupDetailsFromWrapper } from './loaded_groups';
import { pushOrKeep } from './push_or_keep';

interface NameChange {
  groupPk: GroupPubkeyType;
  newName: string;
  newDescription: string;
}

/** Leave out a text that stays as it is, because another admin may be changing it. */
export async function changeGroupName({
  groupPk,
  ...texts
}: Pick<NameChange, 'groupPk'> & Partial<NameChange>): Promise<void> {
  const group = await getGroupToChange(groupPk, 'currentDeviceGroupNameChange');
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  if (!info) throw new PreConditionFailed('nameChange infoGet is empty');
  const [name, description] = [group.name ?? '', info.description ?? ''];
  const { newName = name, newDescription = description } = texts;
  const change = { groupPk, newName, newDescription };
  const convo = validateNameChange(change, name, description);
  // Set the info right after reading it, to keep what other admins change in the meantime.
  const changed = { ...info, name: newName, description: newDescription };
  await MetaGroupWrapperActions.infoSet(groupPk, changed);
  await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, name: newName });
  // If only the description has changed, members get no notice.
  const diff = newName === group.name ? null : { type: 'name' as const, newName };
  await announceInfoChange({ convo, group, diff });
  await refreshGroupDetailsFromWrapper({ groupPk });
}

function validateNameChange(
  { groupPk, newName, newDescription }: NameChange,
  currentName: string,
  currentDescription: string,
) {
  if (!newName) throw new PreConditionFailed('validateNameChange needs a non empty name');
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) throw new PreConditionFailed('validateNameChange convo not present in convo hub');
  if (newName === currentName && newDescription === currentDescription) {
    throw new PreConditionFailed('validateNameChange no name/description change detected');
  }
  return convo;
}

interface Clearing {
  groupPk: GroupPubkeyType;
  /** If true, deletes only the messages that have attachments, including their text. */
  messagesWithAttachmentsOnly: boolean;
}

/**
 * Deletes all messages that the group has so far, for all members. If the change can't be uploaded, undoes it
 * and throws.
 */
export async function deleteGroupMessagesBeforeNow(clearing: Clearing): Promise<void> {
  const { groupPk } = clearing;
  checkIsLoaded(groupPk, 'triggerDeleteMsgBeforeNow');
  if (!ConvoHub.use().get(groupPk)) {
    throw new Error('triggerDeleteMsgBeforeNow: the group has no conversation');
  }
  await getGroupWithKey(groupPk, 'triggerDeleteMsgBeforeNow: ');
  const field = clearing.messagesWithAttachmentsOnly
    ? 'deleteAttachBeforeSeconds'
    : 'deleteBeforeSeconds';
  await runClearing(groupPk, async () => {
    await holdCutOffs(groupPk, () => pushCutOff(groupPk, field));
    const info = await MetaGroupWrapperActions.infoGet(groupPk);
    await applyCutOffs(groupPk, info, { keepsUnsent: false });
  });
}

async function pushCutOff(
  groupPk: GroupPubkeyType,
  field: 'deleteAttachBeforeSeconds' | 'deleteBeforeSeconds',
): Promise<void> {
  // With a time in the future, all members would delete new messages until then.
  if (!NetworkTime.isKnown()) await askForNetworkTime();
  if (!NetworkTime.isKnown()) throw new Error('the time of the network is unknown');
  const before = await MetaGroupWrapperActions.infoGet(groupPk);
  const cutOff = NetworkTime.nowSeconds();
  await setCutOff(groupPk, { ...before, [field]: cutOff });
  if (await pushOrKeep({ groupPk })) return;
  const current = await MetaGroupWrapperActions.infoGet(groupPk);
  if (current[field] === cutOff) await setCutOff(groupPk, { ...current, [field]: before[field] });
  throw new Error('failed to send deleteBeforeSeconds/deleteAttachBeforeSeconds message');
}

async function setCutOff(groupPk: GroupPubkeyType, info: GroupInfo): Promise<void> {
  await MetaGroupWrapperActions.infoSet(groupPk, info);
  await saveDumpsToDb(groupPk);
}
