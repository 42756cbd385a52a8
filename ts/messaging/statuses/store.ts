/**
 * Stores our own statuses and those of our contacts. They expire after a day, and the next call of `all`
 * removes them.
 */
import { Storage } from '../../data/storage';
import { listen, tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { deletePhoto } from './photo_files';

export const STATUS_TTL_MS = DURATION.DAYS;

/** Counted in visible characters. */
export const MOST_CHARACTERS = { text: 700, caption: 300 };

const ITEM = 'zelto-status-v1';

/** Colours are ARGB numbers. 0 means that there is no colour. */
export interface StatusText {
  text: string;
  textStyle: number;
  textForegroundColor?: number;
  /** The colour of the box behind the text. */
  textBackgroundColor?: number;
  color?: number;
  /** A colour gradient, which replaces `color`. `angle` is in degrees, `positions` are from 0 to 1. */
  gradient?: { angle: number; colors: number[]; positions: number[] };
}

/** Identified by `author` and `ts`. Stored as JSON. */
export interface StatusRow {
  author: string;
  ts: number;
  /** The time that our status had before its photo was uploaded. */
  oldTs?: number;
  kind: 'text' | 'image';
  text?: StatusText;
  /** Where to download the photo. `key` is in base64. */
  remote?: { url: string; key: string; size: number; contentType: string };
  /** The path of the photo on this computer, once it is downloaded. */
  file?: string;
  caption?: string;
  viewed: boolean;
  mine: boolean;
  /**
   * The state of our own status until all contacts have received it. It has failed if none of them has
   * received it.
   */
  state?: 'sending' | 'failed';
  /** The people who have seen our status. `at` is the time when their receipt arrived. */
  viewers?: Array<{ who: string; at: number }>;
}

export const StatusStore = {
  all: load,
  insert,
  insertOurs,
  update,
  markViewed,
  addViewer,
  setState,
  changeTime,
  delete: remove,
  isMine: (ts: number) => load().some(row => row.mine && row.ts === ts),
};

/** All statuses, the oldest first. Undefined until they are loaded. */
let rows: StatusRow[] | undefined;

/**
 * Returns all statuses, and removes expired ones. Sends no event about that, because components call this
 * function while rendering.
 */
function load(): StatusRow[] {
  rows ??= readItem();
  const now = readExpiryClock();
  // Keep our own status until the user has seen that it could not be sent.
  const isExpired = ({ ts, state }: StatusRow) => now - ts >= STATUS_TTL_MS && !state;
  const expired = rows.filter(isExpired);
  if (expired.length === 0) return rows;
  rows = rows.filter(row => !isExpired(row));
  writeItem(rows);
  expired.forEach(deletePhotoOf);
  return rows;
}

/** Adds a status. Returns false and changes nothing if there is one with the same author and time. */
function insert(row: StatusRow): boolean {
  const known = load();
  if (known.some(isOf(row.author, row.ts))) return false;
  save([...known, row].sort((a, b) => a.ts - b.ts));
  return true;
}

/** Adds our own status, which is still to be sent. If it can't be stored, removes it again and throws. */
async function insertOurs(status: Omit<StatusRow, 'viewed' | 'mine' | 'state'>): Promise<void> {
  const row: StatusRow = { ...status, viewed: true, mine: true, state: 'sending' };
  rows = [...load(), row].sort((a, b) => a.ts - b.ts);
  tell('statusesChanged');
  try {
    await Storage.put(ITEM, JSON.stringify(rows));
  } catch (error) {
    remove(row.author, row.ts);
    throw error;
  }
}

function update(author: string, ts: number, patch: Partial<StatusRow>): void {
  const isMeant = isOf(author, ts);
  save(load().map(row => (isMeant(row) ? { ...row, ...patch } : row)));
}

/** Marks a status as viewed. Returns false if it was marked before, or if it no longer exists. */
function markViewed(author: string, ts: number): boolean {
  const row = load().find(isOf(author, ts));
  if (!row || row.viewed) return false;
  update(author, ts, { viewed: true });
  return true;
}

/** Sets whether our own status is being sent or has failed. `undefined` means that it has been sent. */
function setState(ts: number, state: StatusRow['state']): void {
  save(load().map(row => (row.mine && row.ts === ts ? { ...row, state } : row)));
}

/**
 * Gives our status another time and the file that belongs to it. Returns false if the status has been deleted.
 */
function changeTime(ts: number, newTs: number, file: string): boolean {
  const row = load().find(one => one.mine && one.ts === ts);
  if (!row) return false;
  const others = load().filter(one => one !== row);
  save([...others, { ...row, ts: newTs, oldTs: ts, file }].sort((a, b) => a.ts - b.ts));
  deletePhotoOf(row);
  return true;
}

/** Adds somebody who has viewed our status. Adds nobody twice. */
function addViewer(ts: number, who: string, at: number): void {
  save(
    load().map(row => {
      const { viewers = [] } = row;
      const isNews = row.mine && row.ts === ts && !viewers.some(viewer => viewer.who === who);
      return isNews ? { ...row, viewers: [...viewers, { who, at }] } : row;
    }),
  );
}

function remove(author: string, ts: number): void {
  const isMeant = isOf(author, ts);
  const known = load();
  known.filter(isMeant).forEach(deletePhotoOf);
  save(known.filter(row => !isMeant(row)));
}

/**
 * Removes the statuses of a contact and their photos. A running download finds that its status is gone, and
 * deletes its file.
 */
function removeAuthor(author: string): void {
  const known = load();
  const theirs = known.filter(row => row.author === author && !row.mine);
  if (theirs.length === 0) return;
  theirs.forEach(deletePhotoOf);
  save(known.filter(row => !theirs.includes(row)));
}

listen('contactDeleted', removeAuthor);

const isOf = (author: string, ts: number) => (row: StatusRow) =>
  row.author === author && row.ts === ts;

/**
 * Deletes the photo of a status. Does this even if `file` is missing, because the application may have ended
 * after it saved the photo, but before it stored the path.
 */
function deletePhotoOf({ kind, author, ts }: StatusRow): void {
  if (kind === 'image') void deletePhoto(author, ts);
}

function save(changed: StatusRow[]): void {
  rows = changed;
  writeItem(changed);
  tell('statusesChanged');
}

function writeItem(written: StatusRow[]): void {
  Storage.put(ITEM, JSON.stringify(written)).catch(error =>
    log.error('[dudizuz status] could not store the statuses', error),
  );
}

function readItem(): StatusRow[] {
  try {
    const stored: unknown = JSON.parse(Storage.get(ITEM, '[]'));
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}
