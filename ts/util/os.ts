/** Tells which operating system is running, in the main process and in pages. */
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
