/**
 * What a failed onion request says about the network. Every failure is the fault of the path or of the
 * destination: it is counted there, then thrown. An `AbortError` means that trying the same again is
 * useless.
 */
import { excerpt, log } from '../../util/logger';
import { AbortError } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import {
  CLOCK_OUT_OF_SYNC_MESSAGE_ERROR,
  ERROR_421_HANDLED_RETRY_REQUEST,
  NEXT_NODE_NOT_FOUND_PREFIX,
  TAVREL_SERVER_ERROR,
} from '../network_errors';
import type { Snode } from '../nodes/snode';
import { updateSwarmFor } from '../nodes/swarm_cache';
import { dropSnode, incrementBadSnodeCountOrDrop } from './bad_nodes';
import { countFailure, unreachedNodes, uselessAnswers } from './failure_counts';
import { OnionPaths } from './onion_path';

const GOT_401 = 'Got 401 status code. Most likely a client bug. Retries would not help. ';
const MOST_USELESS_ANSWERS = 3;

export interface AskedNode {
  /** absent when a server was asked */
  destinationSnodeEd25519?: string;
  /** whose swarm was asked, if any */
  associatedWith?: string | null;
}

interface PathAnswer extends AskedNode {
  nodePath: Snode[];
  statusCode: number;
  body: string;
}

interface DestinationAnswer extends AskedNode {
  statusCode: number;
  body: string;
  allow401s: boolean;
  /** a node that refuses our time is then the one whose clock is wrong */
  isOurClockRight?: boolean;
}

/** Looks at the status with which the guard itself answers. */
export async function processOnionRequestErrorOnPath(answer: PathAnswer): Promise<void> {
  const { statusCode, body, nodePath } = answer;
  const guardKey = nodePath[0].pubkey_ed25519;
  if (statusCode === 200) return;
  const status = `Status: ${statusCode}`;
  log.warn(`onion path behind ${ed25519Str(guardKey)} answered. ${status}`, excerpt(body));
  if (statusCode === 421 || isClockRefusal(statusCode)) await countUselessAnswer(guardKey);
  throwOnWrongClock(statusCode);
  if (statusCode === 421) await handle421InvalidSwarm(answer);

  const lostNode = findLostNode(answer);
  if (lostNode) {
    await handleLostRelay(guardKey, lostNode, answer);
  } else {
    await OnionPaths.incrementBadPathCountOrDrop(guardKey, `the path answered. ${status}`);
    if (body === TAVREL_SERVER_ERROR) throw new AbortError(TAVREL_SERVER_ERROR);
  }
  throw new Error(`Bad Path handled. Retry this request. ${status}`);
}

/** Looks at a status that comes from the destination, of the whole answer or of one result in it. */
export async function processOnionRequestErrorAtDestination(
  answer: DestinationAnswer,
): Promise<void> {
  const { statusCode, body, destinationSnodeEd25519, associatedWith, allow401s } = answer;
  if (statusCode === 200) return;
  const destination = destinationSnodeEd25519 ? ed25519Str(destinationSnodeEd25519) : 'a server';
  const status = `Status: ${statusCode}`;
  const what = `${destination} answered for ${associatedWith ? ed25519Str(associatedWith) : 'nobody'}. ${status}`;
  log.warn(`onion request: ${what}`);
  if (!answer.isOurClockRight) throwOnWrongClock(statusCode);
  if (statusCode === 401 && !allow401s) throw new AbortError(GOT_401);
  if (body === TAVREL_SERVER_ERROR) throw new AbortError(TAVREL_SERVER_ERROR);
  if (statusCode === 421) await handle421InvalidSwarm(answer);
  if (!destinationSnodeEd25519 || statusCode === 400 || statusCode === 401) return;

  const reason = `${what} ${excerpt(body)}`;
  const namedNode = readNamedNode(body);
  if (namedNode) await dropSnode({ snodeEd25519: namedNode, associatedWith, reason });
  // also then: whoever only names others would never have to go
  await incrementBadSnodeCountOrDrop({
    snodeEd25519: destinationSnodeEd25519,
    associatedWith,
    reason,
  });
  if (namedNode) {
    throw new AbortError(`Bad Path handled. Retry this request with another targetNode. ${status}`);
  }
  throw new Error(`Bad Path handled. Retry this request. ${status}`);
}

/** One is nobody's fault. A path that gives no others has a liar in it, whom we would never get rid of. */
export async function countUselessAnswer(guardKey: string): Promise<void> {
  if (countFailure(uselessAnswers, guardKey) > MOST_USELESS_ANSWERS) {
    await OnionPaths.incrementBadPathCountOrDrop(guardKey, 'it brings no answers');
  }
}

/** The node that a relay did not reach. One that the request was never to pass is no more than a lie. */
function findLostNode({ body, nodePath, destinationSnodeEd25519 }: PathAnswer): string | undefined {
  const namedNode = readNamedNode(body);
  const [, ...relays] = nodePath.map(({ pubkey_ed25519 }) => pubkey_ed25519);
  return [...relays, destinationSnodeEd25519].find(key => key && key === namedNode);
}

function readNamedNode(body: string): string | undefined {
  return body.startsWith(NEXT_NODE_NOT_FOUND_PREFIX)
    ? body.slice(NEXT_NODE_NOT_FOUND_PREFIX.length)
    : undefined;
}

/**
 * The path is repaired. When the repaired one does not find its way either, the node that says so is
 * no longer to be believed, and the path gets a failure as well.
 */
async function handleLostRelay(
  guardKey: string,
  lostNode: string,
  { associatedWith }: AskedNode,
): Promise<void> {
  const lostBefore = unreachedNodes.get(guardKey);
  unreachedNodes.set(guardKey, lostNode);
  const reason = 'a relay did not find it';
  log.warn(`${ed25519Str(lostNode)}: ${reason}`);
  await dropSnode({ snodeEd25519: lostNode, associatedWith, reason });
  if (lostBefore && lostBefore !== lostNode) {
    await OnionPaths.incrementBadPathCountOrDrop(guardKey, 'it keeps losing nodes');
  }
}

/**
 * The node does not serve this swarm. Whom it names instead could be nodes of its own, so the swarm is
 * forgotten, and looked up anew by whoever needs it next. Always throws.
 */
async function handle421InvalidSwarm(answer: AskedNode): Promise<never> {
  const { destinationSnodeEd25519: snodeEd25519, associatedWith } = answer;
  if (!snodeEd25519 || !associatedWith) {
    throw new Error('status 421 without a final destination or no associatedWith makes no sense');
  }
  await updateSwarmFor(associatedWith, []);
  await incrementBadSnodeCountOrDrop({
    snodeEd25519,
    associatedWith,
    reason: 'handle421InvalidSwarm',
  });
  throw new AbortError(ERROR_421_HANDLED_RETRY_REQUEST);
}

export function isClockRefusal(statusCode: number): boolean {
  return statusCode === 406 || statusCode === 425;
}

function throwOnWrongClock(statusCode: number): void {
  if (isClockRefusal(statusCode)) throw new AbortError(CLOCK_OUT_OF_SYNC_MESSAGE_ERROR);
}
