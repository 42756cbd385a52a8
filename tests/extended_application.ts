/**
 * Builds a copy of the application whose main window also loads a module of the tests. Everything else is the
 * same: main process, channels, workers and content policy.
 */
import { createHash } from 'node:crypto';
import { cp, mkdir, readFile, realpath, rename, symlink, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { build, type InlineConfig, mergeConfig, type Plugin } from 'vite';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import shareBuilds from './shared_builds';

/**
 * The copied application contains links to these files and folders, because the main process reads them.
 * The folder `ts` tells it that it runs in development.
 */
const LINKED = ['package.json', 'node_modules', 'assets', 'config', 'ts'];
const MAIN_WINDOW = path.join('ts', 'mains', 'main_start.ts');

/** How long a test waits for a build that another process has started. */
const PATIENCE_MS = 80_000;

/**
 * Returns the folder of a copy of the application that also contains `module`. The first test file that needs
 * the copy builds it, and the others wait for the result.
 */
export async function buildExtendedApplication(module: string): Promise<string> {
  const copy = path.join(getBuildsFolder(), createHash('sha256').update(module).digest('hex'));
  const resultFile = path.join(copy, 'result');
  if (await createFolder(copy)) {
    const failure = await buildCopy(module, copy).then(
      () => '',
      error => `${error.stack}`,
    );
    await writeFile(`${resultFile}.new`, JSON.stringify({ failure }));
    await rename(`${resultFile}.new`, resultFile);
  }
  const { failure } = await readResult(resultFile);
  if (failure) throw new Error(`The application with ${module} can't be built: ${failure}`);
  return copy;
}

/**
 * Returns the folder for the builds. In test runs, it exists already. Benchmarks and `npm run look` create it
 * here, and remove it when the process ends.
 */
function getBuildsFolder(): string {
  if (!process.env.TEST_BUILDS) process.once('exit', shareBuilds());
  return process.env.TEST_BUILDS as string;
}

/** Creates a folder. Returns false if another process has already created it. */
async function createFolder(folder: string): Promise<boolean> {
  return mkdir(folder).then(
    () => true,
    error => {
      if (error.code === 'EEXIST') return false;
      throw error;
    },
  );
}

async function readResult(file: string): Promise<{ failure: string }> {
  for (const giveUpAt = Date.now() + PATIENCE_MS; Date.now() < giveUpAt; await setTimeout(50)) {
    const content = await readFile(file, 'utf8').catch(() => undefined);
    if (content) return JSON.parse(content);
  }
  throw new Error(`No test has finished the build in ${path.dirname(file)}`);
}

async function buildCopy(module: string, copy: string): Promise<void> {
  const root = getAppRootPath();
  await mkdir(path.join(copy, 'dist'));
  await Promise.all([
    ...LINKED.map(name => symlink(path.join(root, name), path.join(copy, name))),
    cp(await realpath(path.join(root, 'dist/node')), path.join(copy, 'dist/node'), {
      recursive: true,
    }),
    buildPages(root, module, path.join(copy, 'dist/page')),
  ]);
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
