/**
 * Sends two data files to pages: the countries of IP addresses, and a list of service nodes for the first
 * start.
 */
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import type { AppRuntime } from '../runtime';
import { getAppRootPath } from '../settings/app_root_path';

const FOLDER = 'dynamic_assets';
const COUNTRIES =
  'node_modules/@ip-location-db/geo-whois-asn-country-mmdb/geo-whois-asn-country-ipv4.mmdb';

/** Returns the path of the list of countries and their IP addresses. */
export const findCountryFile = () => join(getAppRootPath(), COUNTRIES);

export function serveDataFiles(runtime: AppRuntime): void {
  const nodesFile = join(getAppRootPath(), FOLDER, 'service-nodes-cache.json');
  runtime.handle('load-maxmind-data', () =>
    readOrNull('maxmind data', findCountryFile(), path => readFile(path)),
  );
  runtime.handle('load-service-nodes-cache', () =>
    readOrNull('build time snode pool data', nodesFile, async path => {
      const [text, { mtimeMs }] = await Promise.all([readFile(path, 'utf8'), stat(path)]);
      if (!text) throw new Error('Failed to load build time snode pool data');
      return { text, modifiedAtMs: mtimeMs };
    }),
  );
}

async function readOrNull<Content>(
  what: string,
  path: string,
  read: (path: string) => Promise<Content>,
): Promise<Content | null> {
  log.info(`loading ${what} from file: "${path}"`);
  try {
    return await read(path);
  } catch (error) {
    log.warn(`no ${what}: ${Errors.toString(error)}`);
    return null;
  }
}
