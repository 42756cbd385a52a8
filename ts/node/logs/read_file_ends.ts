import { closeSync, fstatSync, openSync, readSync } from 'node:fs';

const FIRST_PIECE = 64 * 1024;

/** Returns the first line and the last two without reading the whole file. */
export function readFileEnds(path: string): { firstLine: string; lastLines: string[] } {
  const file = openSync(path, 'r');
  try {
    const { size } = fstatSync(file);
    const start = readUntil(size, 1, length => readPiece(file, 0, length));
    const end = readUntil(size, 2, length => readPiece(file, size - length, length));
    return { firstLine: start.split('\n')[0], lastLines: end.split('\n').slice(-2) };
  } finally {
    closeSync(file);
  }
}

/** Reads increasingly long parts of a file until one contains enough line feeds or the whole file. */
function readUntil(size: number, lineFeeds: number, read: (length: number) => string): string {
  let length = Math.min(FIRST_PIECE, size);
  let piece = read(length);
  while (length < size && piece.split('\n').length <= lineFeeds) {
    length = Math.min(4 * length, size);
    piece = read(length);
  }
  return piece;
}

function readPiece(file: number, position: number, length: number): string {
  const bytes = Buffer.alloc(length);
  return bytes.toString('utf8', 0, readSync(file, bytes, 0, length, position));
}
