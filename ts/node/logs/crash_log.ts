import { appendFileSync } from 'node:fs';
import { join } from 'node:path';
import { getUserDataPath } from '../settings/user_data_path';

/** Appends one line for each crash. The file is never shortened. */
export function logCrash(type: 'main' | 'renderer', details: Record<string, unknown>): void {
  const line = `[${new Date().toISOString()}] ${type} crash: ${JSON.stringify(details)}\n`;
  appendFileSync(join(getUserDataPath(), 'crash-log.txt'), line, { mode: 0o600 });
}
