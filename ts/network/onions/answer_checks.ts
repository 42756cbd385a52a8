/**
 * Handles failed onion requests: counts each failure against the path or the destination, then throws.
 * An `AbortError` means that repeating the same request is useless.
 */
import { excerpt, log } from '../../util/logger';
import { AbortError } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import {
  CLOCK_OUT_OF_SYNC_MESSAGE_ERROR,
  ERROR_421_HANDLED_RETRY_REQUEST,
  NEXT_NODE_NOT_FOUND_PREFIX,
  StatusError,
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
  /** Undefined if the destination is a server, not a service node. */
  destinationSnodeEd25519?: string;
  /** The account or group whose swarm was asked, if any. */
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
  allow401s?: boolean;
  /**
   * Set if other nodes accept our clock. A node that refuses the request because of our time then has a wrong
   * clock itself.
   */
  isOurClockRight?: boolean;
}

/**
 * Checks a status that the guard itself returned. An error there means that the path has failed, not the
 * destination.
 */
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
  throw new StatusError(`Bad Path handled. Retry this request. ${status}`, statusCode);
}

/** Checks a status that the destination returned, either for the whole request or for one part of it. */
export async function processOnionRequestErrorAtDestination(
  answer: DestinationAnswer,
): Promise<void> {
  const { statusCode, body, destinationSnodeEd25519, associatedWith, allow401s } = answer;
  if (statusCode === 200) return;
  const destination = destinationSnodeEd25519 ? ed25519Str(destinationSnodeEd25519) : 'a server';
  const status = `Status: ${statusCode}`;
  const about = associatedWith ? ` about ${ed25519Str(associatedWith)}` : '';
  const what = `${destination} answered a request${about}. ${status}`;
  log.warn(`onion request failed: ${what}`);
  if (!answer.isOurClockRight) throwOnWrongClock(statusCode);
  if (statusCode === 401 && !allow401s) throw new AbortError(GOT_401);
  if (body === TAVREL_SERVER_ERROR) throw new AbortError(TAVREL_SERVER_ERROR);
  if (statusCode === 421) await handle421InvalidSwarm(answer);
  if (!destinationSnodeEd25519 || statusCode === 400 || statusCode === 401) return;

  const reason = `${what} ${excerpt(body)}`;
  const namedNode = readNamedNode(body);
  if (namedNode) await dropSnode({ snodeEd25519: namedNode, associatedWith, reason });
  // Count the failure against the answering node too. Otherwise a node could stay in the pool for ever by
  // blaming others.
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

/**
 * Counts an unusable answer of a path. A few in a row are tolerated. After that, each one counts as a failure
 * of the path, since one of its nodes may be malicious.
 */
export async function countUselessAnswer(guardKey: string): Promise<void> {
  if (countFailure(uselessAnswers, guardKey) > MOST_USELESS_ANSWERS) {
    await OnionPaths.incrementBadPathCountOrDrop(guardKey, 'it returns no usable answers');
  }
}

/**
 * Returns the node that a relay could not reach. Ignores a node that is not on the route, since such a report
 * must be a lie.
 */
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
 * Drops the node that a relay could not reach. If the same path reports one lost node after another, it may
 * be lying, so that counts as a failure of the path.
 */
async function handleLostRelay(
  guardKey: string,
  lostNode: string,
  { associatedWith }: AskedNode,
): Promise<void> {
  const lostBefore = unreachedNodes.get(guardKey);
  unreachedNodes.set(guardKey, lostNode);
  const reason = 'a relay could not reach it';
  log.warn(`${ed25519Str(lostNode)}: ${reason}`);
  await dropSnode({ snodeEd25519: lostNode, associatedWith, reason });
  if (lostBefore && lostBefore !== lostNode) {
    await OnionPaths.incrementBadPathCountOrDrop(
      guardKey,
      'it reports one lost node after another',
    );
  }
}

/**
 * Called when a node answers that it does not belong to the swarm. Clears our list of the swarm's nodes, so
 * that the next request looks them up again. The answer contains a list, too, but that could be a lie.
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
