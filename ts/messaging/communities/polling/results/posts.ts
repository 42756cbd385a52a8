/** Which rows of a room are posts that are new here. */
import uniqBy from 'lodash/uniqBy.js';
import { Data } from '../../../../data/data';
import { PubKey } from '../../../../shared/pub_key';
import { callUtilsWorker } from '../../../../webworker/call_utils_worker';
import type { CommunityReactions } from '../../../reactions/community_reactions';

export interface PolledRow {
  id: number;
  /** grows with every change of the room */
  seqno?: number;
  /** the author, under the id that the server knows */
  vessa_id?: string;
  /** in seconds, with a fraction */
  posted?: number;
  /** in base64 */
  data?: string | null;
  signature?: string | null;
  deleted?: unknown;
  reactions?: CommunityReactions;
}

export interface Post {
  id: number;
  sender: string;
  /** by the server, in milliseconds */
  serverTimestamp: number;
  data: string;
  signature: string;
}

/** The latest date that exists, in seconds. */
const LAST_TIME = 8.64e12;

export const isServerId = (id: unknown): id is number => Number.isSafeInteger(id) && Number(id) > 0;

export const isServerTime = (seconds: unknown): seconds is number =>
  typeof seconds === 'number' && seconds > 0 && seconds <= LAST_TIME;

/** Leaves out rows without a valid id, and numbers that are none. */
export function readRows(body: unknown[]): PolledRow[] {
  return body.flatMap(row => {
    const { id, seqno, posted, ...others } = (row ?? {}) as PolledRow;
    if (!isServerId(id)) return [];
    const times = { ...(isServerId(seqno) && { seqno }), ...(isServerTime(posted) && { posted }) };
    return { ...others, id, ...times };
  });
}

/** In the order in which they were posted. Other rows tell of deletions and reactions. One whose author or time is invalid is left out alone. */
export function readPosts(rows: PolledRow[]): Post[] {
  const sorted = rows.toSorted((a, b) => a.id - b.id);
  return sorted.flatMap(({ id, vessa_id, posted, data, signature, deleted }) => {
    const sender = PubKey.from(vessa_id ?? '')?.key;
    if (deleted || !sender || !posted || !data || !signature) return [];
    if (typeof data !== 'string' || typeof signature !== 'string') return [];
    return { id, sender, serverTimestamp: Math.floor(posted * 1000), data, signature };
  });
}

export async function filterOutMessagesInvalidSignature(posts: Post[]): Promise<Post[]> {
  if (posts.length === 0) return [];
  const places = await callUtilsWorker(
    'verifyAllSignatures',
    posts.map(({ sender, data, signature }) => ({
      sender,
      base64EncodedData: data,
      base64EncodedSignature: signature,
    })),
  );
  return places.map(place => posts[place]);
}

/** A person is not two posts at once. */
export async function filterDuplicatesFromDbAndIncomingV4(posts: Post[]): Promise<Post[]> {
  if (posts.length === 0) return [];
  const unique = uniqBy(posts, ({ sender, serverTimestamp }) => `${sender} ${serverTimestamp}`);
  return Data.filterAlreadyFetchedOpengroupMessage(unique);
}
