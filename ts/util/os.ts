/** Which system the application runs on, for the main process and pages alike. */
import { getPlatform } from './environment';

export function isMacOS(): boolean {
  return getPlatform() === 'darwin';
}

export function isLinux(): boolean {
  return getPlatform() === 'linux';
}

export function isWindows(): boolean {
  return getPlatform() === 'win32';
}
