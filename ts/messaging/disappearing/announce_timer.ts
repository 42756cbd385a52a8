/**
 * Sends a changed disappearing-message timer to the other side, to the group, or to our own other devices.
 */
import { PellamService } from '../../../protos';
import { getSodiumRenderer } from '../../identity';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import type { ConversationModel } from '../conversations/conversation';
import { GroupSync } from '../jobs/group_sync';
import type { MessageModel } from '../messages/message';
import { ExpirationTimerUpdateMessage } from '../sending/content/control_messages';
import { GroupUpdateInfoChangeMessage } from '../sending/content/group_updates';
import { MessageQueue } from '../sending/queue/message_queue';

const { DISAPPEARING_MESSAGES } = PellamService.GroupUpdateInfoChangeMessage.Type;

/** Returns the group's secret key, or null if we are not an admin. Only admins can change the timer. */
export async function findGroupKey(convo: ConversationModel): Promise<Uint8Array | null> {
  if (!convo.weAreAdminUnblinded()) {
    log.warn(`findGroupKey: only admins can change the timer of ${convo.idForLogging()}`);
    return null;
  }
  const group = await UserGroupsWrapperActions.getGroup(convo.id as GroupPubkeyType);
  if (!group?.secretKey?.length) {
    throw new Error(
      'trying to change timer for a group we do not have the secretKey is not possible',
    );
  }
  return group.secretKey;
}

/**
 * Saves the timer in the group's info, where new members find it. Call it before adding the notice of the
 * change, because the application may crash between the two.
 */
export async function setTimerOfGroup(
  groupPk: GroupPubkeyType,
  expirySeconds: number,
): Promise<void> {
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  await MetaGroupWrapperActions.infoSet(groupPk, { ...info, expirySeconds });
  await saveDumpsToDb(groupPk);
}

export async function announceTimer(
  convo: ConversationModel,
  notice: MessageModel,
  createAtNetworkTimestamp: number,
  groupKey: Uint8Array | null,
): Promise<void> {
  const update = {
    dbMessageIdentifier: notice.id,
    createAtNetworkTimestamp,
    expirationType: notice.getExpirationType(),
    expireTimer: notice.getExpireTimerSeconds(),
  };
  if (groupKey) {
    await announceToGroup(convo.id as GroupPubkeyType, update, groupKey);
  } else if (convo.isMe()) {
    const message = new ExpirationTimerUpdateMessage({ ...update, syncTarget: convo.id });
    await MessageQueue.use().sendSyncMessage({ message, namespace: SnodeNamespaces.Default });
  } else {
    await MessageQueue.use().sendToPubKey(
      PubKey.cast(convo.id),
      new ExpirationTimerUpdateMessage(update),
      SnodeNamespaces.Default,
    );
  }
}

type Update = ConstructorParameters<typeof ExpirationTimerUpdateMessage>[0] & {
  expireTimer: number;
};

async function announceToGroup(
  groupPk: GroupPubkeyType,
  update: Update,
  secretKey: Uint8Array,
): Promise<void> {
  const message = new GroupUpdateInfoChangeMessage({
    ...update,
    groupPk,
    typeOfChange: DISAPPEARING_MESSAGES,
    updatedExpirationSeconds: update.expireTimer,
    secretKey,
    sodium: await getSodiumRenderer(),
  });
  const credentials = { secretKey, authData: null };
  const extraStoreRequests = await StoreGroupRequestFactory.makeGroupMessageSubRequest(
    [message],
    credentials,
  );
  await GroupSync.pushChangesToGroupSwarmIfNeeded({ groupPk, extraStoreRequests });
  // The job tries again later if something could not be uploaded.
  await GroupSync.queueNewJobIfNeeded(groupPk);
}
