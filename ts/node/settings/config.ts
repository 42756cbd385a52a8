/** The configuration from the files in `config/`. Later files overwrite earlier ones. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Deployment } from '../../shared/deployment';
import { log } from '../../util/logger';
import { getAppRootPath } from './app_root_path';
import { isPackaged, type RunProfile, runProfile } from './run_profile';

interface ConfigValues {
  commitHash: string;
  giphyApiKey: string;
  deployment: Deployment;
  [key: string]: unknown;
}

export interface Config {
  /** The name of the environment, such as "production". */
  environment: string;
  get<Key extends keyof ConfigValues>(key: Key): ConfigValues[Key];
}

type Values = Record<string, unknown>;

export const config = readConfig(join(getAppRootPath(), 'config'), runProfile, isPackaged);

/** Reads and merges the files. Throws if the environment's file is missing in an installed application. */
export function readConfig(
  folder: string,
  { environment, instance }: RunProfile,
  isStrict: boolean,
): Config {
  const files = ['default', environment, `local-${environment}`];
  const layers = files.map(name =>
    readLayer(join(folder, `${name}.json`), isStrict && name === environment),
  );
  // In development and in tests an environment variable may add values, but not in a release.
  const inline = (environment !== 'production' && process.env.NODE_CONFIG) || '{}';
  const values = [...layers, JSON.parse(inline)].reduce(merge) as ConfigValues;
  log.info(`NODE_ENV ${environment}`);
  log.info(`NODE_APP_INSTANCE ${instance}`);
  log.info(`NODE_CONFIG_DIR ${folder}`);
  log.info(`NODE_CONFIG ${inline}`);
  return { environment, get: key => values[key] };
}

function readLayer(path: string, isNeeded: boolean): Values {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT' && !isNeeded) return {};
    throw new Error(`The configuration file "${path}" cannot be read`, { cause: error });
  }
}

/**
 * Returns both records merged. Nested records are merged too, so files only contain the values that they
 * change.
 */
function merge(below: Values, above: Values): Values {
  const merged = { ...below };
  for (const [key, value] of Object.entries(above)) {
    const former = merged[key];
    merged[key] = isRecord(former) && isRecord(value) ? merge(former, value) : value;
  }
  return merged;
}

function isRecord(value: unknown): value is Values {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
