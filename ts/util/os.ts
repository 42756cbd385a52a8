/** Which system the application runs on, for the main process and pages alike. */
import { getStartRecord } from '../shared/start_record';

export function isMacOS(): boolean {
  return getOSPlatform() === 'darwin';
}

export function isLinux(): boolean {
  return getOSPlatform() === 'linux';
}

export function isWindows(): boolean {
  return getOSPlatform() === 'win32';
}

/** A page knows it from its start record. */
function getOSPlatform(): string | undefined {
  return (
    getStartRecord()?.platform ??
    (globalThis as { process?: { platform?: string } }).process?.platform
  );
}
