import { type FileHandle, open } from 'node:fs/promises';
import type { PageAnswer } from '../types';

/** The maximum length of a partial response. Media players then request the next part. */
const LONGEST_PART = 4 * 1024 * 1024;

export type Response = { status: number; headers: Record<string, string>; body: Buffer };

type Range = { status: 206 | 416; start: number; end: number; header: string };

/** Reads the file and handles range requests. Resolves to undefined if the file doesn't exist. */
export async function toResponse(
  answer: PageAnswer,
  rangeHeader: string | undefined,
): Promise<Response | undefined> {
  const { status = 200, headers } = answer;
  const wantedRange = status === 200 ? rangeHeader : undefined;
  if ('body' in answer) {
    const body = Buffer.from(answer.body as Uint8Array);
    const range = findRange(wantedRange, body.length);
    if (!range) return { status, headers, body };
    return toPart(headers, range, body.subarray(range.start, range.end));
  }
  const file = await openIfThere(answer.file);
  if (!file) return undefined;
  try {
    const range = findRange(wantedRange, (await file.stat()).size);
    if (!range) return { status, headers, body: await file.readFile() };
    return toPart(headers, range, await readPart(file, range));
  } finally {
    await file.close();
  }
}

/** Parses a range header. Returns undefined if the whole body should be sent. */
function findRange(header: string | undefined, size: number): Range | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!first && !last) return undefined;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const wantedEnd = first && last ? Number(last) + 1 : size;
  if (start >= size || wantedEnd <= start) {
    return { status: 416, start: 0, end: 0, header: `bytes */${size}` };
  }
  const end = Math.min(wantedEnd, size, start + LONGEST_PART);
  return { status: 206, start, end, header: `bytes ${start}-${end - 1}/${size}` };
}

function toPart(headers: Response['headers'], { status, header }: Range, body: Buffer): Response {
  return { status, headers: { ...headers, 'content-range': header }, body };
}

/** Reads only the requested part, since a video may be larger than the memory. */
async function readPart(file: FileHandle, { start, end }: Range): Promise<Buffer> {
  const part = Buffer.alloc(end - start);
  const { bytesRead } = await file.read(part, 0, part.length, start);
  return part.subarray(0, bytesRead);
}

async function openIfThere(path: string): Promise<FileHandle | undefined> {
  try {
    return await open(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}
