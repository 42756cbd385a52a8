import { type ChildProcess, spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('../../..', import.meta.url));
const IMPORT = `import('vite').then(vite => vite.runnerImport(process.argv[1])).then(
  () => process.exit(0), error => { console.error(error); process.exit(1); })`;

/**
 * Runs a module of this project in a process of its own, for what ends or limits a process.
 * `maxFileKiB` makes every larger file fail as on a full disk.
 */
export function runChild(
  module: URL,
  args: string[],
  { maxFileKiB }: { maxFileKiB?: number } = {},
): ChildProcess {
  const limit = maxFileKiB ? `ulimit -f ${maxFileKiB};` : '';
  const command = ['-c', `${limit} exec "$0" "$@"`, process.execPath, '-e', IMPORT];
  return spawn('bash', [...command, fileURLToPath(module), ...args], {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
}
