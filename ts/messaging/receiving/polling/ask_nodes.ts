/**
 * Asks nodes of a swarm for its new items. A node that hangs delays neither the answers of the others nor the
 * next poll.
 */
import partition from 'lodash/partition.js';
import shuffle from 'lodash/shuffle.js';
import sortBy from 'lodash/sortBy.js';
import { isConnectionSlow } from '../../../network/connection_speed';
import type { Snode } from '../../../network/nodes/snode';
import { SnodePool } from '../../../network/nodes/snode_pool';
import type { SnodeNamespaces } from '../../../network/storage/namespaces';
import type { ConversationTypeEnum } from '../../../shared/conversation_records';
import { log } from '../../../util/logger';
import { firstTrue, sleepFor } from '../../../util/promise';
import { ed25519Str } from '../../../util/string';
import { logTrace } from './log_trace';
import { type NodeAnswer, pollNodeForKey } from './poll_node';
import { swarmProgress } from './swarm_progress';

/**
 * How many nodes of a swarm are asked in each poll. With two of them, a bad node can't withhold messages for
 * long.
 */
const RETRIEVE_SNODES_COUNT = 2;
/** After the first answer, a poll waits this long for the other one, in milliseconds. */
const PATIENCE_AFTER_ANSWER = 500;

interface NodeRequest {
  node: Snode;
  hasEnded: boolean;
  /** Undefined if the node has failed, or has not answered yet. */
  answer?: NodeAnswer;
  /** Resolves to false if the node fails. */
  isAnswered: Promise<boolean>;
}

/** The requests that were still running when their poll went on without them, by account or group. */
const lateRequests = new Map<string, NodeRequest[]>();

/**
 * Returns the answers of this poll, and those that came too late for earlier ones. Returns none if all nodes have
 * failed.
 */
export async function askNodes(
  key: string,
  kind: ConversationTypeEnum,
  namespaces: SnodeNamespaces[],
): Promise<NodeAnswer[]> {
  const swarm = await SnodePool.getSwarmFor(key);
  if (swarm.length < RETRIEVE_SNODES_COUNT) {
    log.warn(
      `SwarmPolling: pollOnceForKey: not snodes in swarm for ${ed25519Str(key)}. Expected to have at least ${RETRIEVE_SNODES_COUNT}.`,
    );
    return [];
  }
  const requests = chooseNodes(key, swarm).map((node, index, { length }) => {
    // Two requests take different paths, because a node of a path may hang, too.
    const pathNumber = length > 1 ? index : undefined;
    return startRequest(node, pollNodeForKey(node, key, namespaces, kind, pathNumber));
  });
  const answered = requests.map(({ isAnswered }) => isAnswered);
  if (!(await firstTrue(answered))) return [];
  await Promise.race([Promise.all(answered), sleepFor(PATIENCE_AFTER_ANSWER)]);

  const [ended, late] = partition(
    [...(lateRequests.get(key) ?? []), ...requests],
    ({ hasEnded }) => hasEnded,
  );
  lateRequests.set(key, late);
  const answers = ended.flatMap(({ answer }) => answer ?? []);
  const resets = swarmProgress.cursorResetCount(key);
  const current = answers.filter(({ resetsAtStart }) => resetsAtStart === resets);
  if (current.length < answers.length) {
    logTrace(
      `hashes for ${ed25519Str(key)} have been reset while we were fetching new messages. discarding them....`,
    );
  }
  return current;
}

/** Chooses random nodes, if possible none that still has to answer an earlier poll. */
function chooseNodes(key: string, swarm: Snode[]): Snode[] {
  const running = lateRequests.get(key)?.filter(({ hasEnded }) => !hasEnded);
  const late = new Set(running?.map(({ node }) => node.pubkey_ed25519));
  // On a slow connection, ask one after the other, since both return the same messages.
  const count = isConnectionSlow() ? 1 : RETRIEVE_SNODES_COUNT;
  return sortBy(shuffle(swarm), ({ pubkey_ed25519 }) => late.has(pubkey_ed25519)).slice(0, count);
}

function startRequest(node: Snode, poll: Promise<NodeAnswer | undefined>): NodeRequest {
  const isAnswered = poll.then(answer => {
    Object.assign(request, { answer, hasEnded: true });
    return Boolean(answer);
  });
  const request: NodeRequest = { node, isAnswered, hasEnded: false };
  return request;
}
