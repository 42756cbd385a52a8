/** Polls one swarm once: fetches the new items and passes each to the handler of its kind. */
import partition from 'lodash/partition.js';
import { Data } from '../../../data/data';
import { SnodeNamespace, SnodeNamespaces } from '../../../network/storage/namespaces';
import type { ConversationTypeEnum } from '../../../shared/conversation_records';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { sleepFor } from '../../../util/promise';
import { ed25519Str } from '../../../util/string';
import { noteMerge } from '../../config_sync/first_merge';
import { ConfigMessageHandler } from '../../config_sync/merge';
import { setWayToPollGroup } from '../../groups/poll_group';
import { SwarmPollingGroupConfig } from '../../groups/receive/merge';
import { takeMessagesSinceUnblocking } from '../content/blocked_messages';
import { innerHandleSwarmContentMessage } from '../content/handle_content';
import { waitForReceiving } from '../receiving_work';
import { canStore } from '../store_message/can_store';
import { isUnstored } from '../store_message/unstored';
import { askNodes } from './ask_nodes';
import { detectExpiredGroup } from './expired_group';
import { logTrace } from './log_trace';
import { type Received, receiveMessages } from './receive_messages';
import {
  filterMessagesPerTypeOfConvo,
  mergeMultipleRetrieveResults,
  type RetrievedMessage,
} from './retrieved_items';
import { handleRevokedMessages } from './revoked_messages';
import { getSwarmPollingInstance } from './swarm_poller';
import { type Cursor, swarmProgress } from './swarm_progress';
import { shouldLeaveNotPolledGroup } from './unlisted_groups';

const PAUSE_BEFORE_GROUP_CONFIG = 100;

/** An account or group, and the kind of its conversation. */
type PollTarget = [key: string, kind: ConversationTypeEnum];

export function getNamespacesToPollFrom(kind: ConversationTypeEnum): SnodeNamespaces[] {
  switch (kind) {
    case 'private':
      return [
        SnodeNamespaces.Default,
        SnodeNamespaces.UserProfile,
        SnodeNamespaces.UserContacts,
        SnodeNamespaces.UserGroups,
        SnodeNamespaces.ConvoInfoVolatile,
      ];
    case 'groupv2':
      return [
        SnodeNamespaces.ClosedGroupRevokedRetrievableMessages,
        SnodeNamespaces.ClosedGroupMessages,
        SnodeNamespaces.ClosedGroupInfo,
        SnodeNamespaces.ClosedGroupMembers,
        SnodeNamespaces.ClosedGroupKeys,
      ];
    case 'group':
      throw new Error('legacy groups are readonly');
  }
}

setWayToPollGroup(groupPk => pollOnceForKey([groupPk, 'groupv2']));

/** Polls the swarm once. When this resolves, the new items may not be stored yet. */
export async function pollOnceForKey([key, kind]: PollTarget): Promise<void> {
  const poller = getSwarmPollingInstance();
  const resetsAtStart = swarmProgress.cursorResetCount(key);
  const namespaces = getNamespacesToPollFrom(kind);
  const answers = await askNodes(key, kind, namespaces);
  if (answers.length === 0) {
    poller.noteUnansweredPoll(key);
    return;
  }
  if (PubKey.is03Pubkey(key)) {
    await detectExpiredGroup(
      key,
      answers.map(({ configState }) => configState),
    );
  }
  const items = mergeMultipleRetrieveResults(
    namespaces,
    answers.map(answer => answer.items),
  );
  const [messageCursors, configCursors] = partition(
    answers.flatMap(({ cursors }) => cursors),
    ({ namespace }) => SnodeNamespace.holdsMessages(namespace),
  );
  const received = PubKey.is03Pubkey(key)
    ? await handleGroupItems(key, items, configCursors)
    : await handleOurItems(key, items, configCursors);
  if (!received) return;
  void saveWhenStored(key, received, messageCursors, resetsAtStart);
}

async function handleOurItems(
  accountId: string,
  items: RetrievedMessage[],
  configCursors: Cursor[],
): Promise<Received> {
  const { confMessages, otherMessages } = filterMessagesPerTypeOfConvo(items);
  if (await handleUserSharedConfigMessages(confMessages)) {
    await Promise.all(configCursors.map(cursor => swarmProgress.updateLastHash(cursor)));
    await noteMerge();
  }
  for (const decodedEnvelope of await takeMessagesSinceUnblocking()) {
    await innerHandleSwarmContentMessage({ decodedEnvelope });
  }
  return receiveMessages(
    accountId,
    await swarmProgress.handleSeenMessages(otherMessages, accountId),
  );
}

/**
 * Merges configuration from our other devices. Resolves to false if the items have to be fetched again. Never
 * rejects, so that the poll goes on with its messages.
 */
async function handleUserSharedConfigMessages(items: RetrievedMessage[]): Promise<boolean> {
  if (items.length === 0) return true;
  log.info(`received userConfigMessagesMerged count: ${items.length}`);
  try {
    await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu(items);
    return true;
  } catch (error) {
    const hashes = items.map(({ hash }) => hash).join();
    log.warn(
      `failed to handle messages hashes "${hashes}" with libvessa. Error: "${(error as Error)?.message}"`,
    );
    return false;
  }
}

/**
 * Handles what a poll has returned for a group: configuration, removals and messages. Returns undefined if we
 * have left the group.
 */
async function handleGroupItems(
  groupPk: GroupPubkeyType,
  items: RetrievedMessage[],
  configCursors: Cursor[],
): Promise<Received | undefined> {
  const { confMessages, otherMessages, revokedMessages } = filterMessagesPerTypeOfConvo(items);
  const poller = getSwarmPollingInstance();
  await sleepFor(PAUSE_BEFORE_GROUP_CONFIG);
  // Call this even without new items, since it also acts on the current state of the group.
  const isMerged = await SwarmPollingGroupConfig.handleGroupSharedConfigMessages(
    confMessages,
    groupPk,
  );
  await handleRevokedMessages(groupPk, revokedMessages);
  if (isMerged) {
    await Promise.all(configCursors.map(cursor => swarmProgress.updateLastHash(cursor)));
  }
  poller.updateLastPollTimestampForPubkey(groupPk, otherMessages.length);
  if (await shouldLeaveNotPolledGroup(groupPk)) {
    logTrace(
      `polled a pk which should not be polled anymore: ${ed25519Str(groupPk)}. Discarding polling result`,
    );
    return undefined;
  }
  const received = await receiveMessages(
    groupPk,
    await swarmProgress.handleSeenMessages(otherMessages, groupPk),
  );
  poller.runFirstPollCallback(groupPk);
  return received;
}

/**
 * Saves the hashes and the cursors of a poll once its messages are stored. So messages that could not be
 * stored are fetched again, even after a crash.
 */
async function saveWhenStored(
  key: string,
  { items, envelopes, isComplete }: Received,
  cursors: Cursor[],
  resetsAtStart: number,
): Promise<void> {
  const release = swarmProgress.holdHashes(
    key,
    items.map(({ hash }) => hash),
  );
  try {
    await waitForReceiving();
    // Wait twice: the first wait ends when all messages are queued for storing, the second when they are
    // stored.
    await waitForReceiving();
    if (swarmProgress.cursorResetCount(key) !== resetsAtStart) return;
    const unstored = new Set(envelopes.filter(isUnstored).map(({ messageHash }) => messageHash));
    const stored = items.filter(({ hash }) => !unstored.has(hash));
    if (stored.length > 0) {
      await Data.saveSeenMessageHashes(
        stored.map(({ hash, expiration }) => ({
          hash,
          expiresAt: expiration,
          conversationId: key,
        })),
      );
    }
    // If the database is full, keep the old cursors, so that the unstored messages are fetched again. If a
    // message itself is the cause, go on. Otherwise anybody could stop us from receiving by sending such a
    // message.
    if (!isComplete || (unstored.size > 0 && !(await canStore()))) return;
    await Promise.all(cursors.map(cursor => swarmProgress.updateLastHash(cursor)));
  } catch (error) {
    log.warn('SwarmPolling: failed saveSeenMessageHashes: ', (error as Error)?.message);
  } finally {
    release();
  }
}
