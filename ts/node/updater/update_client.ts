/** Downloads and installs the release in the feed. Refuses unsigned files. */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { createWriteStream, existsSync, readFileSync } from 'node:fs';
import { chmod, copyFile, mkdir, rename, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { log } from '../../util/logger';
import { isDebianBased, isRunningViaAppImage } from '../debian';
import { getRuntime } from '../runtime';
import { getAppRootPath } from '../settings/app_root_path';
import { getCurrentDeployment } from '../settings/deployment';
import { isPackaged } from '../settings/run_profile';
import { getUserDataPath } from '../settings/user_data_path';
import { type Release, readFeedEntry } from './release_feed';

/**
 * Checked while the feed arrives, so that an endless answer is not collected in memory.
 */
const LARGEST_FEED_BYTES = 64 * 1024;

/** Returns the path of the file with the address of the release feed, in a line such as "url: https://…". */
const getSettingsPath = () =>
  join(getAppRootPath(), isPackaged ? 'app-update.yml' : 'dev-app-update.yml');

/**
 * Without a release key no feed could be verified, and without the settings file there is no feed
 * address. `checkForUpdates` then stops before it fetches anything.
 */
export function canAutoUpdate(): boolean {
  return Boolean(getCurrentDeployment().RELEASE_KEY) && existsSync(getSettingsPath());
}

export async function fetchRelease(): Promise<Release> {
  // Accepts the address with or without quotes: both `url: abc` and `url: "abc"` give `abc`.
  const feedUrl = /^url:\s*["']?(\S+?)["']?\s*$/m.exec(
    readFileSync(getSettingsPath(), 'utf8'),
  )?.[1];
  if (!feedUrl) throw new Error('The update settings name no feed');
  const { body } = await get(feedUrl, 30_000);
  let text = '';
  // `setEncoding` keeps a character intact when its bytes are split between two parts.
  for await (const part of body.setEncoding('utf8')) {
    text += part;
    if (text.length > LARGEST_FEED_BYTES) throw new Error('The release feed is too long');
  }
  return readFeedEntry(JSON.parse(text), getCurrentDeployment().RELEASE_KEY);
}

/** Resolves to the path of the downloaded file after checking its hash. */
export async function downloadRelease({ url, sha256 }: Release): Promise<string> {
  const folder = join(getUserDataPath(), 'updates');
  // Removes earlier downloads. It also has to come first because `mkdir` without `recursive`
  // throws if the folder exists.
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { mode: 0o700 });
  // Takes only the last part of the path, without the query: `/files/app.deb?x=1` gives `app.deb`.
  // A path of `/` gives an empty name, hence the fallback.
  const file = join(folder, basename(new URL(url).pathname) || 'update');
  const { body, headers } = await get(url);
  // Without this header the total is NaN. The comparison in `measure` is then false for every
  // part, so the download works but logs no progress.
  const total = Number(headers.find(([name]) => name === 'content-length')?.[1]);
  const hash = createHash('sha256');
  // `measure` feeds the hash while the parts pass to the file, so the digest is complete once the
  // pipeline resolves. A failure in any stage rejects.
  await pipeline(body, source => measure(source, hash, total), createWriteStream(file));
  if (hash.digest('hex') !== sha256) {
    await rm(file);
    throw new Error('The downloaded update is not the file that was signed');
  }
  return file;
}

/** Installs the downloaded version, which runs after the next start. */
export async function installRelease(file: string): Promise<void> {
  const { APPIMAGE } = process.env;
  if (isRunningViaAppImage() && APPIMAGE) {
    // Copy the new version next to the running file first. Then a single renaming replaces the running file.
    await copyFile(file, `${APPIMAGE}.new`);
    // Must happen before the renaming, or the application could be left with a file that cannot be
    // executed.
    await chmod(`${APPIMAGE}.new`, 0o755);
    await rename(`${APPIMAGE}.new`, APPIMAGE);
  } else if (isPackaged && isDebianBased()) {
    // `--yes` is needed because `run` gives the program no input, so nobody could answer a
    // question from `apt-get`.
    await run('pkexec', ['apt-get', 'install', '--yes', file]);
  } else {
    throw new Error('This installation cannot update itself');
  }
}

async function get(url: string, timeoutMs?: number) {
  const response = await getRuntime().http.request({
    url,
    method: 'GET',
    headers: [],
    redirect: 'follow',
    timeoutMs,
  });
  // The body of a refused answer is never read, so it is destroyed to release the connection.
  if (response.status !== 200) {
    response.body.destroy();
    throw new Error(`The update server answered with status ${response.status}`);
  }
  return response;
}

async function* measure(source: Readable, hash: ReturnType<typeof createHash>, total: number) {
  let transferred = 0;
  let reported = 0;
  for await (const part of source) {
    hash.update(part);
    transferred += part.length;
    // Logs about once per twentieth: with a total of 100 MB, whenever more than 5 MB have arrived
    // since the last entry.
    if (transferred - reported > total / 20) {
      reported = transferred;
      log.info(`[updater] downloading ${toMegabytes(transferred)}/${toMegabytes(total)}`);
    }
    yield part;
  }
}

function toMegabytes(bytes: number): string {
  return `${(bytes / 1e6).toFixed(1)} MB`;
}

function run(program: string, args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: 'ignore' });
    // Emitted if the program cannot be started, in which case `exit` may never come.
    child.once('error', reject);
    child.once('exit', code => {
      // The code is null if a signal ended the program, which also counts as a failure.
      if (code === 0) resolve();
      else reject(new Error(`${program} ended with code ${code}`));
    });
  });
}
