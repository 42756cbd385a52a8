/** Files that ship with the application and that a page asks for whole. */
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import type { AppRuntime } from '../runtime';
import { getAppRootPath } from '../settings/app_root_path';

const FOLDER = 'dynamic_assets';

export function serveDataFiles(runtime: AppRuntime): void {
  runtime.handle('load-maxmind-data', () =>
    readOrNull('maxmind data', 'GeoLite2-Country.mmdb', path => readFile(path)),
  );
  runtime.handle('load-service-nodes-cache', () =>
    readOrNull('build time snode pool data', 'service-nodes-cache.json', async path => {
      const [text, { mtimeMs }] = await Promise.all([readFile(path, 'utf8'), stat(path)]);
      if (!text) throw new Error('Failed to load build time snode pool data');
      return { text, modifiedAtMs: mtimeMs };
    }),
  );
}

async function readOrNull<Content>(
  what: string,
  name: string,
  read: (path: string) => Promise<Content>,
): Promise<Content | null> {
  const path = join(getAppRootPath(), FOLDER, name);
  log.info(`loading ${what} from file: "${path}"`);
  try {
    return await read(path);
  } catch (error) {
    log.warn(`no ${what}: ${Errors.toString(error)}`);
    return null;
  }
}
