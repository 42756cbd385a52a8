/**
 * Reads the rows of a damaged database file page by page.
 *
 * The rows are in leaf pages. To find the table of a leaf page, we follow its parent pages up to the root
 * page of the table. If a parent page is damaged, the map pages help: they store the parent of each page.
 */
import { CONTENT_BYTES, type EncryptedPages } from './encrypted_pages';

const FILE_HEADER_BYTES = 100;
const LARGEST_ROOT_OFFSET = 52;

const INNER_PAGE = 5;
const LEAF_PAGE = 13;
const INNER_HEADER_BYTES = 12;
const LEAF_HEADER_BYTES = 8;

const MAP_ENTRY_BYTES = 5;
const MAPPED_PAGES = Math.floor(CONTENT_BYTES / MAP_ENTRY_BYTES);
/** A map page has one entry for each page. This type of entry means that the page has a parent page. */
const HAS_PARENT = 5;
/** The engine uses this position for file locks, so the page is always empty. */
const LOCKED_PAGE = 2 ** 30 / 4096 + 1;
const MAX_DEPTH = 20;

export type Value = string | bigint | number | Buffer | null;

export interface Row {
  rowid: number;
  /** The values in the order of the columns. Columns that were added later may be missing at the end. */
  values: Value[];
}

/** Returns the leaf pages of each table by the number of the table's root page. */
export function findLeaves(pages: EncryptedPages): Map<number, number[]> {
  const parents = new Uint32Array(pages.count + 1);
  const leaves: number[] = [];
  const firstPage = pages.read(1);
  const hasMaps = !firstPage || firstPage.readUInt32BE(LARGEST_ROOT_OFFSET) > 0;
  for (let number = 1; number <= pages.count; number++) {
    const page = pages.read(number);
    if (!page) continue;
    if (hasMaps && isMap(number)) {
      readMap(page, number, parents);
      continue;
    }
    const kind = page[findHeader(number)];
    if (kind === LEAF_PAGE) leaves.push(number);
    if (kind === INNER_PAGE)
      for (const child of readChildren(page, number)) parents[child] = number;
  }

  const leavesOfRoots = new Map<number, number[]>();
  for (const leaf of leaves) {
    const root = findRoot(leaf, parents);
    const others = leavesOfRoots.get(root);
    if (others) others.push(leaf);
    else leavesOfRoots.set(root, [leaf]);
  }
  return leavesOfRoots;
}

/** Returns the rows of a leaf page. Skips long rows if one of their other pages is damaged. */
export function* readRows(pages: EncryptedPages, leaf: number): Generator<Row> {
  const page = pages.read(leaf);
  if (!page) return;
  for (const cell of readCells(page, findHeader(leaf), LEAF_HEADER_BYTES)) {
    const [length, rowidAt] = readVarint(page, cell);
    const [rowid, start] = readVarint(page, rowidAt);
    const record = readRecord(pages, page, start, length);
    if (record) yield { rowid, values: readValues(record) };
  }
}

function findHeader(number: number): number {
  return number === 1 ? FILE_HEADER_BYTES : 0;
}

function isMap(number: number): boolean {
  const first = Math.floor((number - 2) / (MAPPED_PAGES + 1)) * (MAPPED_PAGES + 1) + 2;
  return number === (first === LOCKED_PAGE ? first + 1 : first);
}

function readMap(page: Buffer, number: number, parents: Uint32Array): void {
  for (let index = 0; index < MAPPED_PAGES; index++) {
    const entry = index * MAP_ENTRY_BYTES;
    const child = number + 1 + index;
    if (page[entry] === HAS_PARENT && child < parents.length) {
      parents[child] = page.readUInt32BE(entry + 1);
    }
  }
}

function readChildren(page: Buffer, number: number): number[] {
  const header = findHeader(number);
  const cells = readCells(page, header, INNER_HEADER_BYTES);
  return [...cells, header + LEAF_HEADER_BYTES].map(offset => page.readUInt32BE(offset));
}

function readCells(page: Buffer, header: number, headerBytes: number): number[] {
  const count = page.readUInt16BE(header + 3);
  return Array.from({ length: count }, (_, index) =>
    page.readUInt16BE(header + headerBytes + 2 * index),
  );
}

function findRoot(leaf: number, parents: Uint32Array): number {
  let page = leaf;
  for (let depth = 0; depth < MAX_DEPTH && parents[page]; depth++) page = parents[page];
  return page;
}

/** Returns the bytes of a row. A long one begins in its leaf page and continues in a chain of other pages. */
function readRecord(
  pages: EncryptedPages,
  page: Buffer,
  start: number,
  length: number,
): Buffer | null {
  const most = CONTENT_BYTES - 35;
  if (length <= most) return page.subarray(start, start + length);
  const least = Math.floor(((CONTENT_BYTES - 12) * 32) / 255) - 23;
  const fitting = least + ((length - least) % (CONTENT_BYTES - 4));
  const end = start + (fitting <= most ? fitting : least);
  const parts = [page.subarray(start, end)];
  let missing = length - parts[0].length;
  let next = page.readUInt32BE(end);
  while (missing > 0) {
    const more = next > 0 && next <= pages.count ? pages.read(next) : null;
    if (!more) return null;
    parts.push(more.subarray(4, 4 + missing));
    missing -= CONTENT_BYTES - 4;
    next = more.readUInt32BE(0);
  }
  return Buffer.concat(parts);
}

/** Decodes a row, which consists of the types of all values and then the values. */
function readValues(record: Buffer): Value[] {
  const values: Value[] = [];
  let [valueAt, typeAt] = readVarint(record, 0);
  for (const headerEnd = valueAt; typeAt < headerEnd; ) {
    const [type, nextTypeAt] = readVarint(record, typeAt);
    const length = getLength(type);
    values.push(readValue(record.subarray(valueAt, valueAt + length), type));
    valueAt += length;
    typeAt = nextTypeAt;
  }
  return values;
}

function getLength(type: number): number {
  return type >= 12 ? (type - 12) >> 1 : [0, 1, 2, 3, 4, 6, 8, 8, 0, 0][type];
}

function readValue(bytes: Buffer, type: number): Value {
  if (type >= 12) return type % 2 ? bytes.toString() : bytes;
  if (type === 0) return null;
  if (type === 7) return bytes.readDoubleBE();
  if (type === 8 || type === 9) return BigInt(type - 8);
  return type === 6 ? bytes.readBigInt64BE() : BigInt(bytes.readIntBE(0, bytes.length));
}

/**
 * Decodes an integer of 1 to 9 bytes. The first bit of each byte says whether another one follows. Only the
 * ninth byte has no such bit.
 */
function readVarint(bytes: Buffer, start: number): [value: number, end: number] {
  let value = 0;
  for (let at = start; at < start + 8; at++) {
    value = value * 128 + (bytes[at] & 127);
    if (bytes[at] < 128) return [value, at + 1];
  }
  return [value * 256 + bytes[start + 8], start + 9];
}
