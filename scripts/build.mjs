// Builds what the application runs: the main process with its threads and the command-line tools
// into dist/node, the pages and their workers into dist/page. Nothing happens when dist is newer than
// every source file.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { root } from './prepare.mjs';

const SOURCES = [
  'ts',
  'runtime',
  'zuvodizu',
  'protos',
  'devnet',
  'bench',
  'scripts',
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
const STAMP = 'dist/.built';
// Shared modules read the start record while they load, so what sets it is a chunk of its own, which loads first.
const START_RECORD_FIRST = {
  name: 'connect',
  test: /mains\/connect|shared\/(start_record|main_process)|[\\/]runtime[\\/]/,
};
// Errors of this library are told from others by the address of its script.
const FOCUS_TRAP = { name: 'focus-trap', test: /[\\/]node_modules[\\/]focus-trap/ };

export async function buildIfStale() {
  process.chdir(root);
  if (existsSync(STAMP) && newestChange(SOURCES) <= statSync(STAMP).mtimeMs) return;
  const startedAt = new Date();
  console.log('Building …');
  const { build } = await import('vite');
  // The bundler declares this process a production run; what starts next decides for itself.
  const profile = process.env.NODE_ENV;
  await build(nodeConfig());
  await build(pageConfig());
  if (profile === undefined) delete process.env.NODE_ENV;
  else process.env.NODE_ENV = profile;
  mkdirSync('dist', { recursive: true });
  writeFileSync(STAMP, startedAt.toISOString());
}

function newestChange(entries) {
  let newest = 0;
  for (const entry of entries) {
    const stats = statSync(entry);
    const children = stats.isDirectory()
      ? readdirSync(entry).map(name => path.join(entry, name))
      : [];
    newest = Math.max(newest, stats.mtimeMs, newestChange(children));
  }
  return newest;
}

/** Empty where the sources have no history. */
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
      outDir: 'dist/node',
      emptyOutDir: true,
      target: 'node20',
      minify: false,
      sourcemap: true,
      rollupOptions: { input, output: { entryFileNames: '[name].mjs' } },
    },
  };
}

/** Also for tests, which build pages with a module of their own. */
export function pageConfig() {
  const folder = path.join(root, 'ts/mains');
  const pages = PAGES.map(name => path.join(folder, `${name}.html`)).filter(existsSync);
  return {
    configFile: false,
    logLevel: 'warn',
    root: folder,
    publicDir: path.join(root, 'assets'),
    worker: { format: 'es' },
    build: {
      outDir: path.join(root, 'dist/page'),
      emptyOutDir: true,
      // the content policy takes fonts from files alone
      assetsInlineLimit: file => (/\.woff2?$/.test(file) ? false : undefined),
      target: 'chrome140',
      sourcemap: true,
      modulePreload: { polyfill: false },
      // the pages come from this computer
      chunkSizeWarningLimit: 10_000,
      rollupOptions: {
        input: pages,
        output: { codeSplitting: { groups: [START_RECORD_FIRST, FOCUS_TRAP] } },
        onLog(level, entry, handle) {
          // libraries mark what is not for servers
          if (entry.code !== 'MODULE_LEVEL_DIRECTIVE') handle(level, entry);
        },
      },
    },
  };
}
