import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

/** Creates the folder for builds that all processes of a test run share. */
export default function shareBuilds(): () => void {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-builds-'));
  process.env.TEST_BUILDS = folder;
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
}
