/**
 * Collects the changes of configuration objects that have to be uploaded. After the upload, finds out which
 * of them were stored.
 */
import type { SubRequestResult } from '../../network/storage/batch_requests';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGenericWrapperActions } from '../../webworker/wrappers/user_generic';
import { saveOurDumps } from './save_dumps';
import { requiredUserVariants } from './user_objects';

export interface PendingChangeMessage {
  /** Each of them is stored as a separate configuration message. */
  ciphertexts: Uint8Array[];
  /** The sequence number of the configuration. The keys of a group have none. */
  seqno?: number;
  namespace: SnodeNamespaces;
}

export interface PendingChanges {
  /** In the order in which they are to be stored. */
  messages: PendingChangeMessage[];
  /** The hashes of the stored messages that the new ones replace. */
  allOldHashes: Set<string>;
}

export interface SuccessfulChange {
  pushed: Omit<PendingChangeMessage, 'ciphertexts'>;
  messageHash: string;
}

const { UserProfile, UserContacts, UserGroups, ConvoInfoVolatile } = SnodeNamespaces;
const { ClosedGroupKeys, ClosedGroupInfo, ClosedGroupMembers } = SnodeNamespaces;

export async function pendingChangesForUs(): Promise<PendingChanges> {
  const changes: PendingChanges = { messages: [], allOldHashes: new Set() };
  const pushed: string[] = [];
  for (const variant of requiredUserVariants) {
    if (!(await UserGenericWrapperActions.needsPush(variant))) continue;
    const { data, seqno, hashes, namespace } = await UserGenericWrapperActions.push(variant);
    changes.messages.push({ ciphertexts: data, seqno, namespace });
    for (const hash of hashes) changes.allOldHashes.add(hash);
    pushed.push(variant);
  }
  if (pushed.length > 0) log.info(`those user variants needs push: ${pushed.join()}`);
  return changes;
}

export async function pendingChangesForGroup(groupPk: string): Promise<PendingChanges> {
  if (!PubKey.is03Pubkey(groupPk)) {
    throw new Error('pendingChangesForGroup only works for user or 03 group pubkeys');
  }
  const changes: PendingChanges = { messages: [], allOldHashes: new Set() };
  if (!(await MetaGroupWrapperActions.needsPush(groupPk))) return changes;
  // Save the admin key of a new group before the group is uploaded. If the key got lost, nobody could ever
  // change the group again.
  await saveOurDumps();
  const { groupInfo, groupMember, groupKeys } = await MetaGroupWrapperActions.push(groupPk);
  if (groupKeys) {
    changes.messages.push({ ciphertexts: [groupKeys.data], namespace: groupKeys.namespace });
  }
  for (const push of [groupInfo, groupMember]) {
    if (!push) continue;
    const { data, seqno, hashes, namespace } = push;
    changes.messages.push({ ciphertexts: data, seqno, namespace });
    for (const hash of hashes.filter(Boolean)) changes.allOldHashes.add(hash);
  }
  return changes;
}

type Replies = Array<SubRequestResult | undefined> | null | undefined;

/**
 * Returns the changes that were stored. `replies` has one reply for each part of `changes`, in the same
 * order.
 */
export function batchResultsToUserSuccessfulChange(replies: Replies, changes: PendingChanges) {
  const namespaces = [UserProfile, UserContacts, UserGroups, ConvoInfoVolatile];
  return findStored(namespaces, replies, changes);
}

export function batchResultsToGroupSuccessfulChange(replies: Replies, changes: PendingChanges) {
  return findStored([ClosedGroupKeys, ClosedGroupInfo, ClosedGroupMembers], replies, changes);
}

/**
 * Returns the changes that were stored. If one part of a namespace was not, leaves out the whole namespace,
 * because all of its parts are confirmed with one `seqno`.
 */
function findStored(
  namespaces: SnodeNamespaces[],
  replies: Replies,
  { messages }: PendingChanges,
): SuccessfulChange[] {
  const parts = messages.flatMap(({ ciphertexts, ...pushed }) =>
    ciphertexts.map(ciphertext => ({ pushed, isEmpty: ciphertext.length === 0 })),
  );
  const changes = parts.map(({ pushed, isEmpty }, i) => ({
    pushed,
    messageHash: isEmpty ? '' : getStoredHash(replies?.[i]),
  }));
  return namespaces.flatMap(namespace => {
    const own = changes.filter(({ pushed }) => pushed.namespace === namespace);
    const isKnown = namespace === ClosedGroupKeys || own[0]?.pushed.seqno !== undefined;
    return isKnown && own.every(({ messageHash }) => messageHash) ? own : [];
  });
}

/** Returns the hash of a stored message, or an empty text if it was not stored. */
function getStoredHash(reply: SubRequestResult | undefined): string {
  const hash = reply?.code === 200 ? reply.body?.hash : '';
  return typeof hash === 'string' ? hash : '';
}
