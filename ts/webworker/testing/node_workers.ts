/**
 * Runs the page's workers under Node.js, each in its own thread.
 *
 *     beforeAll(installNodeWorkers);
 */
import { rmSync } from 'node:fs';
import path from 'node:path';
import { Worker as Thread } from 'node:worker_threads';
import { build } from 'vite';
import { ThreadWorker } from './thread_worker';

// The root of the repository. `import.meta` would be wrong in benchmarks, which are built into another
// folder.
const ROOT = process.cwd();
const WORKERS = ['util/util.worker.ts', 'zuvodizu/zuvodizu.worker.ts'];

/** Defines the global functions of a web worker in a thread. */
const START = `
  const { parentPort, workerData } = require('node:worker_threads');
  globalThis.self = parentPort;
  import(workerData);
`;

/** The running threads, oldest first. */
export const runningThreads = new Set<Thread>();

/** Makes `new Worker(…)` work as in a page. Returns a function that stops all workers. */
export async function installNodeWorkers(): Promise<() => Promise<void>> {
  // Inside node_modules, so that the workers find their libraries.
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
      // Remove the listeners first, or the worker would be restarted.
      thread.removeAllListeners();
      await thread.terminate();
    }
    rmSync(folder, { recursive: true });
  };
}

function startThread(file: string): Thread {
  // Don't print the output of the workers, which log an error for each failed job.
  const thread = new Thread(START, { eval: true, workerData: file, stdout: true, stderr: true });
  thread.unref();
  runningThreads.add(thread);
  thread.on('exit', () => runningThreads.delete(thread));
  return thread;
}
