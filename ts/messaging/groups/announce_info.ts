import { PellamService } from '../../../protos';
import { getSodiumRenderer } from '../../identity';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../network/storage/network_time';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import type { ConversationModel } from '../conversations/conversation';
import { getExpireDetailsForOutgoingMessage } from '../disappearing/rules';
import { GroupUpdateInfoChangeMessage } from '../sending/content/group_updates';
import type { getGroupWithKey } from './admin';
import { ClosedGroup } from './notices';
import { pushOrKeep } from './push_or_keep';

const { AVATAR, NAME } = PellamService.GroupUpdateInfoChangeMessage.Type;

interface InfoChange {
  convo: ConversationModel;
  group: Awaited<ReturnType<typeof getGroupWithKey>>;
  /** Null if the members get no notice. */
  diff: { type: 'name'; newName: string } | { type: 'avatarChange' } | null;
}

/**
 * Uploads changed details of a group, together with a notice for its members. If that fails, both are sent
 * with the next upload of the group's configuration.
 */
export async function announceInfoChange({ convo, group, diff }: InfoChange): Promise<void> {
  const groupPk = convo.id as GroupPubkeyType;
  const changedAt = NetworkTime.now();
  // Save the change before its notice. Otherwise a crash could leave a notice about a change that was lost.
  await saveDumpsToDb(groupPk);
  const message = diff && (await buildNotice({ convo, group, diff }, changedAt));
  const extraStoreRequests = await StoreGroupRequestFactory.makeGroupMessageSubRequest(
    [message],
    group,
  );
  await pushOrKeep({ groupPk, extraStoreRequests });
  convo.noteActivity(changedAt);
  await convo.commit();
}

async function buildNotice(
  { convo, group, diff }: InfoChange & { diff: NonNullable<InfoChange['diff']> },
  changedAt: number,
): Promise<GroupUpdateInfoChangeMessage> {
  const expiry = getExpireDetailsForOutgoingMessage(convo);
  const row = await ClosedGroup.addUpdateMessage({
    convo,
    diff,
    sentAt: changedAt,
    expireUpdate: expiry,
  });
  return new GroupUpdateInfoChangeMessage({
    ...expiry,
    groupPk: convo.id as GroupPubkeyType,
    dbMessageIdentifier: row.id,
    createAtNetworkTimestamp: changedAt,
    secretKey: group.secretKey,
    sodium: await getSodiumRenderer(),
    ...(diff.type === 'name'
      ? { typeOfChange: NAME, updatedName: diff.newName }
      : { typeOfChange: AVATAR }),
  });
}
