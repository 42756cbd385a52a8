import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { type Browser, chromium } from 'playwright-core';

/**
 * Connects a testing tool that presses keys and moves the mouse like a user. Start the fixture with
 * `hasDebuggingPort`.
 */
export async function attachUser({ profileFolder }: { profileFolder: string }): Promise<Browser> {
  const port = await readFile(path.join(profileFolder, 'DevToolsActivePort'), 'utf8');
  return chromium.connectOverCDP(`http://127.0.0.1:${port.split('\n')[0]}`);
}
