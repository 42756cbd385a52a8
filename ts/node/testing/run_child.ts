import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { renameSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('../../..', import.meta.url));
/** Inside node_modules, so that the bundles find their packages. */
const BUNDLES = path.join(ROOT, 'node_modules/.cache/children');
/**
 * The script that builds a bundle. It replaces `import.meta.url` in each module by the URL of the module's
 * source, so that modules find the files beside them.
 */
const BUILD = `
  const { pathToFileURL } = require('node:url');
  const [ssr, outDir, entryFileNames] = process.argv.slice(1);
  const transform = (code, id) =>
    code.replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href));
  const plugins = [{ name: 'module-urls', transform }];
  const rollupOptions = { output: { entryFileNames, codeSplitting: false } };
  const build = { ssr, outDir, emptyOutDir: false, target: 'node20', minify: false, rollupOptions };
  import('vite').then(vite => vite.build({ configFile: false, logLevel: 'warn', plugins, build }));`;

/**
 * Runs a module of this project in a child process. `maxFileKiB` limits the size of its files, which
 * simulates a full disk.
 */
export function runChild(
  module: URL,
  args: string[],
  { maxFileKiB }: { maxFileKiB?: number } = {},
): ChildProcess {
  const limit = maxFileKiB ? `ulimit -f ${maxFileKiB};` : '';
  const command = ['-c', `${limit} exec "$0" "$@"`, process.execPath, bundle(module), ...args];
  return spawn('bash', command, { cwd: ROOT, stdio: ['ignore', 'pipe', 'inherit', 'ipc'] });
}

const bundles = new Map<string, string>();

/** Bundles the module into one file, which starts five times as fast as hundreds of modules. */
function bundle(module: URL): string {
  const known = bundles.get(module.href);
  if (known) return known;
  const source = fileURLToPath(module);
  const filePath = path.join(BUNDLES, `${path.basename(source, '.ts')}.mjs`);
  // Don't overwrite an existing bundle in place, because another process may be reading it.
  const unfinished = `${path.basename(source, '.ts')}-${process.pid}.mjs`;
  execFileSync(process.execPath, ['-e', BUILD, source, BUNDLES, unfinished], { cwd: ROOT });
  renameSync(path.join(BUNDLES, unfinished), filePath);
  bundles.set(module.href, filePath);
  return filePath;
}
