import { randomUUID } from 'node:crypto';
import { statSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/**
 * Writes a file that may replace an existing one. If that fails, for example because the disk is full, the
 * existing file stays as it is.
 */
export async function replaceFile(
  filePath: string,
  content: Parameters<typeof writeFile>[1],
): Promise<void> {
  const unfinished = join(dirname(filePath), `.${randomUUID()}.part`);
  try {
    await writeFile(unfinished, content, { flush: true });
    await rename(unfinished, filePath);
  } catch (error) {
    await rm(unfinished, { force: true });
    throw error;
  }
}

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
