/**
 * A copy of the built application whose main window also runs a module of the tests. What users run
 * holds nothing of it; all else is the same: main process, channels, workers and content policy.
 */
import { cp, mkdir, mkdtemp, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { build, type InlineConfig, mergeConfig, type Plugin } from 'vite';
import { getAppRootPath } from '../ts/node/settings/app_root_path';

/** What the main process reads besides its own code, and the sources, by which it knows a checkout. */
const LINKED = ['package.json', 'node_modules', 'assets', 'config', 'ts'];
const MAIN_WINDOW = path.join('ts', 'mains', 'main_start.ts');

/** Gives the folder of the copy. */
export async function buildExtendedApplication(module: string): Promise<string> {
  const root = getAppRootPath();
  const copy = await mkdtemp(path.join(tmpdir(), 'zelto-extended-'));
  await mkdir(path.join(copy, 'dist'));
  await Promise.all([
    ...LINKED.map(name => symlink(path.join(root, name), path.join(copy, name))),
    cp(path.join(root, 'dist/node'), path.join(copy, 'dist/node'), { recursive: true }),
    buildPages(root, module, path.join(copy, 'dist/page')),
  ]);
  return copy;
}

async function buildPages(root: string, module: string, outDir: string): Promise<void> {
  const { pageConfig }: { pageConfig: () => InlineConfig } = await import(
    path.join(root, 'scripts/build.mjs')
  );
  const addModule: Plugin = {
    name: 'add-module',
    transform: (code, id) =>
      id.endsWith(MAIN_WINDOW) ? `${code}\nimport ${JSON.stringify(module)};` : undefined,
  };
  const changes: InlineConfig = {
    logLevel: 'error',
    plugins: [addModule],
    build: { outDir, sourcemap: false },
  };
  await build(mergeConfig(pageConfig(), changes));
}
