/**
 * Lets the page's workers run under Node.js: the same modules, each in a thread of its own.
 *
 *     beforeAll(installNodeWorkers);
 */
import { rmSync } from 'node:fs';
import path from 'node:path';
import { Worker as Thread } from 'node:worker_threads';
import { build } from 'vite';
import { ThreadWorker } from '../workers/node/thread_worker';

// the checkout: benchmarks come here built, from another folder
const ROOT = process.cwd();
const WORKERS = ['util/util.worker.ts', 'zuvodizu/zuvodizu.worker.ts'];

/** Gives a thread what a web worker finds in its global scope. */
const START = `
  const { parentPort, workerData } = require('node:worker_threads');
  globalThis.self = parentPort;
  import(workerData);
`;

/** The threads that run now, in the order in which they started. */
export const runningThreads = new Set<Thread>();

/** From now on, `new Worker(…)` works as in a page. Gives the function that ends it all. */
export async function installNodeWorkers(): Promise<() => Promise<void>> {
  // below node_modules, where the workers find their libraries
  const folder = path.join(ROOT, 'node_modules/.cache/zelto-workers', String(process.pid));
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: true,
      outDir: folder,
      minify: false,
      rollupOptions: {
        input: WORKERS.map(file => path.join(ROOT, 'ts/webworker/workers/browser', file)),
        output: { entryFileNames: '[name].mjs' },
      },
    },
  });
  const WorkerOfTests = class extends ThreadWorker {
    constructor(url: URL) {
      super(startThread(path.join(folder, `${path.basename(url.pathname, '.ts')}.mjs`)));
    }
  };
  Object.assign(globalThis, { Worker: WorkerOfTests });
  return async () => {
    for (const thread of runningThreads) {
      // nobody is to start it again
      thread.removeAllListeners();
      await thread.terminate();
    }
    rmSync(folder, { recursive: true });
  };
}

function startThread(file: string): Thread {
  // what a worker says about failed jobs is no news in a test
  const thread = new Thread(START, { eval: true, workerData: file, stdout: true, stderr: true });
  thread.unref();
  runningThreads.add(thread);
  thread.on('exit', () => runningThreads.delete(thread));
  return thread;
}
