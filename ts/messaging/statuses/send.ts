/** Takes a status to all contacts, or the word that we have seen one to its author. */
import type { zeltostatus } from '../../../protos';
import { isNetworkOnline, waitForNetwork } from '../../network/onions/network_status';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import { uuidV4 } from '../../util/uuid';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { VisibleMessage } from '../sending/content/visible_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { writeStatus } from './bodies';
import { audience } from './contacts';
import { STATUS_TTL_MS, StatusStore } from './store';

const CHAINS = 4;
const ATTEMPTS = 4;
const FIRST_WAIT = 5 * DURATION.SECONDS;

export interface Marker {
  body: string;
  /** The time of the message, however often it is tried. */
  ts: number;
  /** for how long it is worth anything */
  lifeMs: number;
}

/** Ends at once. A contact who cannot be reached holds up one chain, and the others go on without it. */
export function fanOut(story: zeltostatus.StoryMessage.$Properties, ts: number): void {
  const marker = { body: writeStatus(story), ts, lifeMs: STATUS_TTL_MS };
  const waiting = audience();
  log.info(`[dudizuz status] status ${ts} -> ${waiting.length} contacts`);
  const runChain = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      const isDropped = !(await sendMarker(next, marker, () => StatusStore.isMine(ts)));
      if (isDropped) waiting.length = 0;
    }
  };
  for (let chain = 0; chain < CHAINS; chain++) void runChain();
}

/**
 * Tries a few times, and waits as long as there is no network. False when nobody wants it to be sent any
 * more after such a wait.
 */
export async function sendMarker(
  recipient: string,
  marker: Marker,
  isStillWanted = () => true,
): Promise<boolean> {
  let wait = FIRST_WAIT;
  for (let attempt = 1; attempt <= ATTEMPTS; ) {
    if (!isNetworkOnline()) {
      await waitForNetwork();
      if (!isStillWanted()) return false;
    }
    if (readExpiryClock() - marker.ts > marker.lifeMs) return true;
    if (await trySending(recipient, marker, attempt)) return true;
    // without a network it was no attempt
    if (!isNetworkOnline()) continue;
    await sleepFor(wait);
    wait *= 3;
    attempt++;
  }
  return true;
}

async function trySending(
  recipient: string,
  { body, ts, lifeMs }: Marker,
  attempt: number,
): Promise<boolean> {
  try {
    const message = new VisibleMessage({
      body,
      createAtNetworkTimestamp: ts,
      // no stored message has it
      dbMessageIdentifier: uuidV4(),
      expirationType: 'deleteAfterSend',
      expireTimer: Math.floor(lifeMs / DURATION.SECONDS),
    });
    const sentAt = await MessageQueue.use().sendTo1o1NonDurably({
      pubkey: PubKey.cast(recipient),
      message,
      namespace: SnodeNamespaces.Default,
    });
    return sentAt !== null;
  } catch (error) {
    log.warn(`[dudizuz status] send attempt ${attempt} failed`, (error as Error).message);
    return false;
  }
}
