/*
 * Adapts a Node.js thread to the events of a web worker: requests pass straight through, while
 * messages and failures of the thread are reshaped for the listeners.
 */
import type { Worker as Thread } from 'node:worker_threads';
import type { JobWorker } from '../worker_interface';
import type { WorkerJobRequest } from '../worker_jobs';

type Listener = (event: { data: unknown; message?: string }) => void;

/** Wraps a thread of Node.js so that `WorkerInterface` can use it like a web worker. */
export class ThreadWorker implements JobWorker {
  constructor(private readonly thread: Thread) {}

  postMessage(request: WorkerJobRequest): void {
    this.thread.postMessage(request);
  }

  addEventListener(type: 'message' | 'error', listener: Listener): void {
    if (type === 'message') {
      this.thread.on('message', data => listener({ data }));
    } else {
      const hearEnd = (message: string) => listener({ data: null, message });
      this.thread.on('error', error => hearEnd(String(error)));
      // An uncaught error is followed by an exit, so the listener hears two ends.
      // `WorkerInterface` ignores the second, having dropped this worker at the first.
      this.thread.on('exit', code => hearEnd(`exit code ${code}`));
    }
  }

  terminate(): void {
    this.thread.terminate();
  }
}
