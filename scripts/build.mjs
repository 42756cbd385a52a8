// Builds what the application runs: the main process with its threads and the command-line tools into
// dist/node, the pages and their workers into dist/page. Does nothing if the sources have not changed since
// the last build.
//
// Both are links into a folder of dist/builds. Each build gets a new one, because applications that are still
// running load some parts of their own build later.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { isReadOnly, isRunning, lockCheckout } from './checkout_lock.mjs';
import { root } from './prepare.mjs';

const SOURCES = [
  'ts',
  'runtime',
  'zuvodizu',
  'protos',
  'devnet',
  'bench',
  'scripts',
  'assets',
  'package-lock.json',
];
const NODE_ENTRIES = {
  main_node: 'ts/mains/main_node.ts',
  bench: 'bench/index.ts',
  devnet: 'devnet/index.ts',
  look: 'ts/ui/testing/take_pictures.ts',
  image_worker: 'ts/webworker/workers/node/image/image.worker.ts',
};
const PAGES = ['background', 'password', 'about'];
const BUILDS = 'dist/builds';
/** A file in the folder of each build, with the hash of the sources. */
const HASH = 'sources';
/** The subfolder of a build that contains one file for each process that uses the build. */
const USERS = 'users';
// Puts the code that sets the start record (the data that a page gets from the main process) into a separate
// chunk. It has to load first, because other modules read the record while they load.
const START_RECORD_FIRST = {
  name: 'connect',
  test: /mains\/connect|shared\/(start_record|main_process)|[\\/]runtime[\\/]/,
};
// The library "focus-trap" gets a separate script, because its errors are recognised by the script's URL.
const FOCUS_TRAP = { name: 'focus-trap', test: /[\\/]node_modules[\\/]focus-trap/ };

/** Lets the browser draw a page only when its scripts have set the theme and the menu bar. */
const FIRST_FRAME = {
  name: 'first-frame',
  transformIndexHtml: {
    order: 'post',
    handler: html => html.replace('<script type="module"', '$& blocking="render"'),
  },
};

export async function buildIfStale() {
  process.chdir(root);
  const unlock = lockCheckout();
  // Hash the sources before the build, so that a file saved during the build causes another build.
  const hash = hashSources();
  if (readBuiltHash() !== hash) await buildAll(hash);
  try {
    writeFileSync(path.join(findBuild(), USERS, String(process.pid)), '');
  } catch (error) {
    if (!isReadOnly(error)) throw error;
  }
  unlock();
}

async function buildAll(hash) {
  console.log('Building …');
  const { build, mergeConfig } = await import('vite');
  const folder = path.join(BUILDS, String(Date.now()));
  const intoFolder = (config, name) =>
    mergeConfig(config, { build: { outDir: path.join(root, folder, name) } });
  // Restore NODE_ENV after the builds. The bundler sets it to "production", which must not affect the
  // programs that start next.
  const profile = process.env.NODE_ENV;
  await build(intoFolder(nodeConfig(), 'node'));
  await build(intoFolder(pageConfig(), 'page'));
  if (profile === undefined) delete process.env.NODE_ENV;
  else process.env.NODE_ENV = profile;
  writeFileSync(path.join(folder, HASH), hash);
  mkdirSync(path.join(folder, USERS));
  for (const name of ['page', 'node']) replaceLink(name, folder);
  removeUnusedBuilds(path.basename(folder));
}

function hashSources() {
  const hash = createHash('sha256');
  const add = entry => {
    if (statSync(entry).isDirectory()) {
      for (const name of readdirSync(entry).sort()) add(path.join(entry, name));
    } else if (!/\.(test\.tsx?|md)$/.test(entry)) {
      hash.update(`${entry}\0`).update(readFileSync(entry)).update('\0');
    }
  };
  SOURCES.forEach(add);
  return hash.digest('hex');
}

/** The folder of the last build. */
const findBuild = () => path.dirname(realpathSync('dist/node'));

function readBuiltHash() {
  try {
    return readFileSync(path.join(findBuild(), HASH), 'utf8');
  } catch {
    return undefined;
  }
}

function replaceLink(name, folder) {
  const link = path.join('dist', name);
  // Earlier versions of this script created a folder where the link is now.
  if (existsSync(link) && !lstatSync(link).isSymbolicLink()) rmSync(link, { recursive: true });
  rmSync(`${link}.new`, { force: true });
  symlinkSync(path.join('builds', path.basename(folder), name), `${link}.new`);
  renameSync(`${link}.new`, link);
}

function removeUnusedBuilds(newest) {
  for (const name of readdirSync(BUILDS)) {
    const users = path.join(BUILDS, name, USERS);
    const isUsed = existsSync(users) && readdirSync(users).map(Number).some(isRunning);
    if (name !== newest && !isUsed) rmSync(path.join(BUILDS, name), { recursive: true });
  }
}

/** Returns the hash of the current commit, or an empty text outside a git checkout. */
function readCommitHash() {
  const { stdout } = spawnSync('git', ['rev-parse', 'HEAD'], { encoding: 'utf8' });
  return stdout?.trim() ?? '';
}

function nodeConfig() {
  const input = Object.fromEntries(
    Object.entries(NODE_ENTRIES).filter(([, file]) => existsSync(file)),
  );
  return {
    configFile: false,
    logLevel: 'warn',
    define: { 'process.env.BUILD_COMMIT_HASH': JSON.stringify(readCommitHash()) },
    build: {
      ssr: true,
      emptyOutDir: true,
      target: 'node20',
      minify: false,
      sourcemap: true,
      rollupOptions: { input, output: { entryFileNames: '[name].mjs' } },
    },
  };
}

/**
 * Returns the bundler's configuration for the pages. The caller adds the output folder. Tests also use this
 * function, to build the pages with an extra module.
 */
export function pageConfig() {
  const folder = path.join(root, 'ts/mains');
  const pages = PAGES.map(name => path.join(folder, `${name}.html`)).filter(existsSync);
  return {
    configFile: false,
    logLevel: 'warn',
    root: folder,
    publicDir: path.join(root, 'assets'),
    plugins: [FIRST_FRAME],
    worker: { format: 'es' },
    build: {
      emptyOutDir: true,
      // Do not inline fonts: the content security policy only allows font files.
      assetsInlineLimit: file => (/\.woff2?$/.test(file) ? false : undefined),
      target: 'chrome140',
      sourcemap: true,
      modulePreload: { polyfill: false },
      // The pages are loaded from this computer, so large files do no harm.
      chunkSizeWarningLimit: 10_000,
      rollupOptions: {
        input: pages,
        output: { codeSplitting: { groups: [START_RECORD_FIRST, FOCUS_TRAP] } },
        onLog(level, entry, handle) {
          // Ignore directives that libraries contain for server-side rendering.
          if (entry.code !== 'MODULE_LEVEL_DIRECTIVE') handle(level, entry);
        },
      },
    },
  };
}
