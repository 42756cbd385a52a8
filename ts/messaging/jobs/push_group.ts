/** Uploads the changes of a group to its swarm. Only admins can do that. */
import compact from 'lodash/compact.js';
import { DeleteGroupHashesFactory } from '../../network/storage/factories/delete_group_hashes_factory';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import type {
  SubaccountRevokeSubRequest,
  SubaccountUnrevokeSubRequest,
} from '../../network/storage/sub_requests/revoke';
import type {
  StoreGroupKeysSubRequest,
  StoreGroupMessageSubRequest,
} from '../../network/storage/sub_requests/store';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { logDumpForDebugging } from '../config_sync/debug_dumps';
import {
  batchResultsToGroupSuccessfulChange,
  pendingChangesForGroup,
  type SuccessfulChange,
} from '../config_sync/pending_changes';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { sendSequence } from '../sending/message_sender';
import { RunJobResult } from './job';

interface GroupPush {
  groupPk: GroupPubkeyType;
  /** Messages that are stored together with the change. */
  extraStoreRequests?: StoreGroupMessageSubRequest[];
  /** Stores the older keys for new members who may read earlier messages. */
  supplementalKeysSubRequest?: StoreGroupKeysSubRequest;
  revokeSubRequest?: SubaccountRevokeSubRequest;
  unrevokeSubRequest?: SubaccountUnrevokeSubRequest;
  timeoutMs?: number;
}

/**
 * Uploads the changes of a group. The node runs the requests in order and stops at the first failure. Returns
 * `Success` if all requests have succeeded. Also returns it if only the last one has failed and the next
 * `GroupSyncJob` repeats it, as it does for changes and notices.
 */
export async function pushChangesToGroupSwarmIfNeeded(push: GroupPush): Promise<RunJobResult> {
  const { groupPk, extraStoreRequests = [], timeoutMs } = push;
  await saveDumpsToDb(groupPk);
  const changes = await pendingChangesForGroup(groupPk);
  const supplements = compact([push.supplementalKeysSubRequest]);
  // The requests that change the access of members come last, in this order.
  const orders = compact([push.revokeSubRequest, push.unrevokeSubRequest]);
  const parts = [changes.messages, supplements, extraStoreRequests, orders];
  if (parts.every(part => part.length === 0)) return RunJobResult.Success;
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  if (!group) return RunJobResult.Success;
  await logDumpForDebugging(`push of ${ed25519Str(groupPk)}`, () =>
    MetaGroupWrapperActions.metaMakeDump(groupPk),
  );

  const deletion = DeleteGroupHashesFactory.makeGroupHashesToDeleteSubRequest({
    group,
    messagesHashes: changes.allOldHashes,
  });
  const requests = [
    ...supplements,
    ...StoreGroupRequestFactory.makeStoreGroupConfigSubRequest({
      group,
      pendingConfigData: changes.messages,
    }),
    ...extraStoreRequests,
    ...compact([deletion]),
    ...orders,
  ];
  const results = await sendSequence(groupPk, requests, { timeoutMs });
  if (results?.length !== requests.length) {
    log.info(
      `GroupSyncJob: unexpected result length: expected ${requests.length} but got ${results?.length}`,
    );
    return RunJobResult.RetryJobIfPossible;
  }
  const stored = batchResultsToGroupSuccessfulChange(results.slice(supplements.length), changes);
  const hasChanges = changes.messages.length > 0 || changes.allOldHashes.size > 0;
  if (hasChanges && stored.length === 0) return RunJobResult.RetryJobIfPossible;
  await confirmPushedAndDump(stored, groupPk);
  const areOrdersDone = results
    .slice(requests.length - orders.length)
    .every(({ code }) => code === 200);
  return areOrdersDone ? RunJobResult.Success : RunJobResult.RetryJobIfPossible;
}

/**
 * Marks changes as uploaded and saves the group. Only logs errors: changes without the mark are uploaded
 * again, which does no harm.
 */
async function confirmPushedAndDump(
  stored: SuccessfulChange[],
  groupPk: GroupPubkeyType,
): Promise<void> {
  const describe = (namespace: SnodeNamespaces) => {
    const changes = stored.filter(({ pushed }) => pushed.namespace === namespace);
    if (changes.length === 0) return null;
    const hashes = changes.map(({ messageHash }) => messageHash);
    return { seqno: changes[0].pushed.seqno ?? 0, hashes };
  };
  try {
    await MetaGroupWrapperActions.metaConfirmPushed(groupPk, {
      groupInfo: describe(SnodeNamespaces.ClosedGroupInfo),
      groupMember: describe(SnodeNamespaces.ClosedGroupMembers),
    });
    await saveDumpsToDb(groupPk);
  } catch (error) {
    log.warn(
      `metaConfirmPushed/saveDumpsToDb for group ${ed25519Str(groupPk)} failed with ${(error as Error).message}. This can safely be ignored`,
    );
  }
}
