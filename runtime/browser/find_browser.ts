import { accessSync, constants } from 'node:fs';
import path from 'node:path';
import { BrowserError } from './browser_error';

const PROGRAMS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
];
const USUAL_FOLDERS = [
  '/usr/bin',
  '/usr/local/bin',
  '/snap/bin',
  '/opt/google/chrome',
  '/opt/microsoft/msedge',
];

/**
 * Returns the path of the browser's program: the given one, or the one in the variable CHROMIUM_PATH, or the
 * first one in PATH and the usual folders.
 */
export function findBrowser(browserPath = process.env.CHROMIUM_PATH): string {
  if (browserPath) {
    if (isProgram(browserPath)) return browserPath;
    throw new BrowserError('BROWSER_MISSING', `There is no program at "${browserPath}".`);
  }
  const folders = [...(process.env.PATH ?? '').split(path.delimiter), ...USUAL_FOLDERS];
  for (const program of PROGRAMS) {
    const found = folders.map(folder => path.join(folder, program)).find(isProgram);
    if (found) return found;
  }
  throw new BrowserError(
    'BROWSER_MISSING',
    'No Chromium was found on this machine. Install it with "sudo apt install chromium", or set CHROMIUM_PATH to the program.',
  );
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
