/** Starts the browser with a fake camera and microphone. */
import { chmod, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { findBrowser } from '../runtime/browser/find_browser';

const FLAGS = '--use-fake-device-for-media-stream --allow-loopback-in-peer-connection';

/**
 * Writes a script that starts the browser with a simulated microphone and camera. Returns the environment
 * variable that makes the application use the script.
 */
export async function writeBrowser(folder: string): Promise<Record<string, string>> {
  const browser = path.join(folder, 'browser');
  await writeFile(browser, `#!/bin/sh\nexec "${findBrowser()}" "$@" ${FLAGS}\n`);
  await chmod(browser, 0o755);
  return { CHROMIUM_PATH: browser };
}
