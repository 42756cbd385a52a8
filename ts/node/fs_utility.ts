import { statSync } from 'node:fs';

/** Returns when the file was created, or null if it does not exist or the file system does not store that. */
export function getFileCreationTimestampMs(filePath: string): number | null {
  if (!filePath || typeof filePath !== 'string') {
    console.warn(`Invalid file path provided ${filePath}`);
    return null;
  }
  try {
    const { birthtimeMs } = statSync(filePath);
    if (Number.isFinite(birthtimeMs) && birthtimeMs > 0) return birthtimeMs;
    console.warn(`Birth time is not a valid number for file: ${filePath}`);
  } catch (error) {
    console.error(`Failed to get creation time for file ${filePath}`, error);
  }
  return null;
}
