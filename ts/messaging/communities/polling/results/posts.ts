/** Finds the new posts among the rows that a community server returns for a room. */
import uniqBy from 'lodash/uniqBy.js';
import { Data } from '../../../../data/data';
import { PubKey } from '../../../../shared/pub_key';
import { callUtilsWorker } from '../../../../webworker/call_utils_worker';
import type { CommunityReactions } from '../../../reactions/community_reactions';

export interface PolledRow {
  id: number;
  /** The number of the post's latest change. Each change in the room gets a higher number. */
  seqno?: number;
  /** The author's id on this server. */
  vessa_id?: string;
  /** In seconds, with a fraction. */
  posted?: number;
  /** In base64. */
  data?: string | null;
  signature?: string | null;
  deleted?: unknown;
  reactions?: CommunityReactions;
}

export interface Post {
  id: number;
  sender: string;
  /** When the server received the post, in milliseconds. */
  serverTimestamp: number;
  data: string;
  signature: string;
}

/** The latest time that a `Date` can have, in seconds. */
const LAST_TIME = 8.64e12;

export const isServerId = (id: unknown): id is number => Number.isSafeInteger(id) && Number(id) > 0;

export const isServerTime = (seconds: unknown): seconds is number =>
  typeof seconds === 'number' && seconds > 0 && seconds <= LAST_TIME;

/**
 * Reads the rows of a response. Leaves out rows without a valid id, and invalid numbers in the other rows.
 */
export function readRows(body: unknown[]): PolledRow[] {
  return body.flatMap(row => {
    const { id, seqno, posted, ...others } = (row ?? {}) as PolledRow;
    if (!isServerId(id)) return [];
    const times = { ...(isServerId(seqno) && { seqno }), ...(isServerTime(posted) && { posted }) };
    return { ...others, id, ...times };
  });
}

/**
 * Returns the posts in the order in which they were posted. Leaves out invalid posts, and rows that report
 * deletions or reactions.
 */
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

/** Leaves out posts that are already stored. Posts of one person with the same time count as one. */
export async function filterDuplicatesFromDbAndIncomingV4(posts: Post[]): Promise<Post[]> {
  if (posts.length === 0) return [];
  const unique = uniqBy(posts, ({ sender, serverTimestamp }) => `${sender} ${serverTimestamp}`);
  return Data.filterAlreadyFetchedOpengroupMessage(unique);
}
