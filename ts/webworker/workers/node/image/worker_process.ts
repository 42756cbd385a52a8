import { type ChildProcess, fork } from 'node:child_process';
import type { JobWorker } from '../../../worker_interface';
import type { WorkerJobRequest } from '../../../worker_jobs';

type Listener = (event: { data: unknown; message?: string }) => void;

/**
 * Runs a worker in its own process. `WorkerInterface` can use it like a web worker. In a thread, a picture that
 * crashes the decoder would end the whole application, and the application could not end while a picture is
 * being encoded.
 */
export class WorkerProcess implements JobWorker {
  private readonly child: ChildProcess;

  constructor(script: string) {
    // In its own process group, Ctrl+C in a terminal does not end it before the application has saved everything.
    this.child = fork(script, { serialization: 'advanced', detached: true });
    this.child.unref();
    this.child.channel?.unref();
  }

  postMessage(request: WorkerJobRequest): void {
    this.child.send(request);
  }

  addEventListener(type: 'message' | 'error', listener: Listener): void {
    if (type === 'message') {
      this.child.on('message', data => listener({ data }));
    } else {
      const reportEnd = (message: string) => listener({ data: null, message });
      this.child.on('error', error => reportEnd(String(error)));
      this.child.on('exit', (code, signal) => reportEnd(`exit code ${code ?? signal}`));
    }
  }

  terminate(): void {
    this.child.kill('SIGKILL');
  }
}
