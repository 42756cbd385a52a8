/**
 * Every status that this device knows, our own and those of our contacts. They last a day: whoever reads
 * them drops what is older.
 */
import { Storage } from '../../data/storage';
import { listen, tell } from '../../shared/news';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { deletePhoto } from './photo_files';

export const STATUS_TTL_MS = DURATION.DAYS;

/** In characters, as people see them. */
export const MOST_CHARACTERS = { text: 700, caption: 300 };

const ITEM = 'zelto-status-v1';

/** Colours are ARGB numbers, and 0 is none. */
export interface StatusText {
  text: string;
  textStyle: number;
  textForegroundColor?: number;
  /** of the box behind the text */
  textBackgroundColor?: number;
  color?: number;
  /** in place of `color`; `angle` in degrees, `positions` from 0 to 1 */
  gradient?: { angle: number; colors: number[]; positions: number[] };
}

/** Known by its author and time together. Kept as JSON. */
export interface StatusRow {
  author: string;
  ts: number;
  kind: 'text' | 'image';
  text?: StatusText;
  /** where a photo can be fetched; the key in base64 */
  remote?: { url: string; key: string; size: number; contentType: string };
  /** where it lies, once it is here */
  file?: string;
  caption?: string;
  viewed: boolean;
  mine: boolean;
  /** who has seen ours, and when we heard of it */
  viewers?: Array<{ who: string; at: number }>;
}

export const StatusStore = {
  all: load,
  insert,
  update,
  markViewed,
  addViewer,
  delete: remove,
  isMine: (ts: number) => load().some(row => row.mine && row.ts === ts),
};

/** The oldest first. */
let rows: StatusRow[] | undefined;

/** Tells nobody of what is too old: it may be asked while a screen is drawn. */
function load(): StatusRow[] {
  rows ??= readItem();
  const now = readExpiryClock();
  const isExpired = ({ ts }: StatusRow) => now - ts >= STATUS_TTL_MS;
  const expired = rows.filter(isExpired);
  if (expired.length === 0) return rows;
  rows = rows.filter(row => !isExpired(row));
  writeItem(rows);
  expired.forEach(deletePhotoOf);
  return rows;
}

/** False for one that is there already, whatever it says. */
function insert(row: StatusRow): boolean {
  const known = load();
  if (known.some(isOf(row.author, row.ts))) return false;
  save([...known, row].sort((a, b) => a.ts - b.ts));
  return true;
}

function update(author: string, ts: number, patch: Partial<StatusRow>): void {
  const isMeant = isOf(author, ts);
  save(load().map(row => (isMeant(row) ? { ...row, ...patch } : row)));
}

/** Whether that is news. */
function markViewed(author: string, ts: number): boolean {
  const row = load().find(isOf(author, ts));
  if (!row || row.viewed) return false;
  update(author, ts, { viewed: true });
  return true;
}

/** Who looks twice counts once. */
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

/** With its photos. Downloads that are under way find no row, and delete their file. */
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

/** Also when the row knows of none: the application may have ended while a photo was written. */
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
    log.error('[dudizuz status] the statuses were not stored', error),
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
