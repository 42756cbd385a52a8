/** Stores encrypted files for a limited time, and tells clients the newest version of the application. */
import { createHash } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Handler, ServerAnswer, ServerRequest } from './onion_server';
import { findSigner } from './signed_request';

/** The length of file ids, which are sent as 44 characters of base64. */
const ID_BYTES = 33;
const LIFETIME_SECONDS = 14 * 24 * 60 * 60;
const LARGEST_FILE = 10_485_801;

/**
 * A row of `files`, with times in seconds that may have fractions.
 */
interface StoredFile {
  data: Buffer;
  uploaded: number;
  expires: number;
}

/** The latest version by release channel. */
export type Releases = Record<string, string>;

export function makeFileServer(
  host: string,
  database: Database,
  clock: () => number,
  releases: Releases,
): Handler {
  database.exec(`create table if not exists files (
    host text, id text, data blob, uploaded real, expires real, primary key (host, id)
  )`);
  const find = database.prepare('select * from files where host = ? and id = ?');
  // Uploading the same content again meets the primary key. The row keeps its data and upload
  // time, and its expiry can only move later.
  const save = database.prepare(`insert into files values (?, ?, ?, ?, ?)
    on conflict do update set expires = max(expires, excluded.expires)`);
  const prolong = database.prepare(
    'update files set expires = max(expires, ?) where host = ? and id = ?',
  );
  const forgetExpired = database.prepare('delete from files where expires <= ?');

  return request => {
    const now = clock() / 1000;
    // Expired rows go before any lookup, so an expired file answers 404. This covers the files of
    // every host in the database.
    forgetExpired.run(now);
    // `/file/abc/extend` gives the folder `file`, the id `abc` and the action `extend`. The empty
    // text before the first slash is skipped.
    const [, folder, id, action] = request.path.split('/');
    // `findSigner` expects milliseconds, so the clock is passed here instead of `now`.
    if (request.path === '/vessa_version') return tellRelease(request, clock(), releases);
    if (folder !== 'file') return fail(404);
    // An empty header becomes 0 and is refused. The check comes before the method is looked at, so
    // it applies to downloads too.
    const lifetime = Number(request.headers['x-fs-ttl'] ?? LIFETIME_SECONDS);
    if (!Number.isInteger(lifetime) || lifetime <= 0) return fail(400);
    if (request.method === 'POST' && !id) return upload(request.body, now, lifetime);

    const file = find.get(host, id) as StoredFile | undefined;
    if (!file) return fail(404);
    if (request.method === 'GET' && !action) return { code: 200, body: file.data };
    if (request.method !== 'POST' || action !== 'extend') return fail(405);
    prolong.run(now + lifetime, host, id);
    // `file` was read before the update, so the same maximum is computed again. A file that
    // expires at 2,000 and is extended to 1,500 still reports 2,000.
    const expires = Math.max(file.expires, now + lifetime);
    return { code: 200, body: { expires, uploaded: file.uploaded, size: file.data.length } };
  };

  /** Stores a file. The same content always gets the same id, so that an upload can be repeated. */
  function upload(data: Buffer | null, now: number, lifetime: number): ServerAnswer {
    if (!data?.length) return fail(400);
    if (data.length > LARGEST_FILE) return fail(413);
    // The URL-safe alphabet has no slash, so the id stays one segment of the path.
    const id = createHash('sha512')
      .update(data)
      .digest()
      .subarray(0, ID_BYTES)
      .toString('base64url');
    save.run(host, id, data, now, now + lifetime);
    // Read back because an earlier upload may have left an older upload time and a later expiry.
    const { uploaded, expires } = find.get(host, id) as StoredFile;
    return { code: 200, body: { id, uploaded, expires } };
  }
}

function tellRelease(request: ServerRequest, now: number, releases: Releases): ServerAnswer {
  const result = releases[request.query.get('release_channel') ?? ''];
  // Comes before the result is used, so an unsigned request gets 401 even for an unknown channel.
  if (!findSigner(request, now)) return fail(401);
  return result ? { code: 200, body: { status_code: 200, result } } : fail(404);
}

function fail(code: number): ServerAnswer {
  return { code, body: { status_code: code } };
}
