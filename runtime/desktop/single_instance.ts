/**
 * Ensures that only one process uses a folder. That process listens on a socket in the folder. If it has
 * crashed, nobody answers there, so the next process can use the folder.
 */
import { randomUUID } from 'node:crypto';
import { chmodSync, closeSync, linkSync, lstatSync, openSync, renameSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import path from 'node:path';

/**
 * If the process that owns the folder accepts the connection but does not answer within this time, it is
 * busy, not gone.
 */
const ANSWER_WITHIN_MS = 2000;

type SingleInstanceOptions = { folder: string; onSecondStart: () => void };

export type SingleInstance = {
  /** Lets another process take the folder, for example before a restart. */
  release(): Promise<void>;
};

/**
 * Takes ownership of the folder. If another process owns it, resolves to null, and that process calls its
 * `onSecondStart`.
 */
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

/** Returns a short path for the folder, because a socket's path may only have about 100 characters. */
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

/**
 * Gives our socket the name under which all processes look for it. Returns false if there is a socket with
 * this name already.
 */
function takeName(own: string, shared: string): boolean {
  try {
    // Don't rename our socket instead: that would replace the other one.
    linkSync(own, shared);
    return true;
  } catch (error) {
    if (hasCode(error, 'EEXIST')) return false;
    throw error;
  }
}

/**
 * Tells the process that already uses the folder that the application was started again. Resolves to false if
 * that process is gone.
 */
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
 * Removes the socket of a process that is gone. If another process has just replaced it, restores the new
 * socket.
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

/** Identifies the file by inode and time, since the file system may use the inode again for the next file. */
function identify(socket: string): string | undefined {
  const file = lstatSync(socket, { bigint: true, throwIfNoEntry: false });
  return file && `${file.ino} ${file.mtimeNs}`;
}

function hasCode(error: unknown, code: string): boolean {
  return (error as NodeJS.ErrnoException).code === code;
}
