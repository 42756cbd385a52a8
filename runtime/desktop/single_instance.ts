/** One process for each folder. The owner listens on a socket in it, which no crash leaves locked. */
import { randomUUID } from 'node:crypto';
import { chmodSync, closeSync, linkSync, lstatSync, openSync, renameSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import path from 'node:path';

/** An owner that is too busy to answer still is one. */
const ANSWER_WITHIN_MS = 2000;

type SingleInstanceOptions = { folder: string; onSecondStart: () => void };

export type SingleInstance = {
  /** Lets the next process in, such as the one that a restart starts. */
  release(): Promise<void>;
};

/** Null when another process holds the folder; that one is then told (`onSecondStart`). */
export async function claimSingleInstance({
  folder,
  onSecondStart,
}: SingleInstanceOptions): Promise<SingleInstance | null> {
  const place = openShortPath(folder);
  const shared = path.join(place.path, 'instance');
  const own = `${shared}-${randomUUID()}`;
  const server = await listen(own, onSecondStart);
  const stop = async () => {
    await new Promise(resolve => server.close(resolve));
    place.close();
  };
  while (!takeName(own, shared)) {
    const found = identify(shared);
    if (await tellOwner(shared)) {
      await stop();
      return null;
    }
    removeLeftover(found, shared, `${own}-old`);
  }
  rmSync(own);
  return {
    async release() {
      rmSync(shared, { force: true });
      await stop();
    },
  };
}

/** A socket's path has room for some hundred characters, which a deep folder does not leave. */
function openShortPath(folder: string): { path: string; close: () => void } {
  if (process.platform !== 'linux') return { path: folder, close: () => {} };
  const descriptor = openSync(folder, 'r');
  return { path: `/proc/self/fd/${descriptor}`, close: () => closeSync(descriptor) };
}

function listen(socket: string, onSecondStart: () => void): Promise<Server> {
  const server = createServer(other => {
    other.on('error', () => {});
    other.end('here');
    onSecondStart();
  });
  server.unref();
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(socket, () => {
      chmodSync(socket, 0o600);
      resolve(server);
    });
  });
}

/** Unlike a rename, a link fails when the name is taken: of two processes only one gets it. */
function takeName(own: string, shared: string): boolean {
  try {
    linkSync(own, shared);
    return true;
  } catch (error) {
    if (hasCode(error, 'EEXIST')) return false;
    throw error;
  }
}

/** False when the process behind the socket is gone. */
function tellOwner(socket: string): Promise<boolean> {
  return new Promise(resolve => {
    const connection = connect(socket);
    const finish = (isThere: boolean) => {
      connection.destroy();
      resolve(isThere);
    };
    connection.setTimeout(ANSWER_WITHIN_MS, () => finish(true));
    connection.once('data', () => finish(true));
    connection.once('error', () => finish(false));
    connection.once('end', () => finish(false));
  });
}

/**
 * Another process may have taken the name since we looked; then it gets it back at once, before
 * a third one can notice.
 */
function removeLeftover(leftover: string | undefined, shared: string, old: string): void {
  try {
    renameSync(shared, old);
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return;
    throw error;
  }
  if (identify(old) !== leftover) takeName(old, shared);
  rmSync(old);
}

/** The number alone would do if the file system did not give it to the next file. */
function identify(socket: string): string | undefined {
  const file = lstatSync(socket, { bigint: true, throwIfNoEntry: false });
  return file && `${file.ino} ${file.mtimeNs}`;
}

function hasCode(error: unknown, code: string): boolean {
  return (error as NodeJS.ErrnoException).code === code;
}
