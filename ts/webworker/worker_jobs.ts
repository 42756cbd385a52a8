/** The messages between the application and its workers: one request and one reply for each job. */
import type { LogLevel } from '../util/log_entry';
import { cleanArgs, setLogAtLevel } from '../util/logger';

export type WorkerJobRequest = [jobId: number, name: string, ...args: unknown[]];

/** A failed job has a non-empty error text and no result, and the `code` of the error if it has one. */
export type WorkerJobReply = [
  jobId: number,
  error: string | null,
  result?: unknown,
  errorCode?: string,
];

/** A log line of a worker. */
export interface WorkerLogLine {
  level: LogLevel;
  text: string;
}

/** The worker's side of the connection: the global scope of a web worker, or a thread's parent port. */
interface JobLine {
  postMessage(message: WorkerJobReply | WorkerLogLine, options?: { transfer: ArrayBuffer[] }): void;
  addEventListener(type: 'message', listener: (event: { data: unknown }) => void): void;
}

interface JobRunner {
  run: (name: string, args: unknown[], jobId: number) => unknown;
  /** Converts an error to the text for the caller. Returns the stack by default. */
  describeError?: (error: unknown) => string | undefined;
  /**
   * Transfers the bytes of results instead of copying them. Set it if the worker does not keep its results.
   */
  givesAwayResults?: boolean;
}

/**
 * Starts to answer jobs. Call it while the worker's module loads: jobs that arrive before this call are lost.
 */
export function answerJobs(
  line: JobLine,
  { run, describeError = getStack, givesAwayResults = false }: JobRunner,
): void {
  line.addEventListener('message', async ({ data }) => {
    const [jobId, name, ...args] = data as WorkerJobRequest;
    try {
      const result = await run(name, args, jobId);
      const transfer = givesAwayResults ? findBuffers(result) : [];
      line.postMessage([jobId, null, result], { transfer });
    } catch (error) {
      const { code } = (error ?? {}) as { code?: unknown };
      const errorCode = typeof code === 'string' ? code : undefined;
      line.postMessage([jobId, describeError(error) || 'unknown error', undefined, errorCode]);
    }
  });
}

function findBuffers(result: unknown): ArrayBuffer[] {
  if (typeof result !== 'object' || result === null) return [];
  const values = result instanceof Uint8Array ? [result] : Object.values(result);
  // Don't transfer a buffer if the array is only a part of it, since the worker may still need the rest.
  const whole = values.filter(
    value => value instanceof Uint8Array && value.length === value.buffer.byteLength,
  );
  return [...new Set(whole.map(value => value.buffer))];
}

/** Sends log lines to the application, which writes the log files. Removes secrets first. */
export function sendLog(line: JobLine): void {
  setLogAtLevel((level, ...args) => line.postMessage({ level, text: cleanArgs(args) }));
}

export function runFromTable(jobs: object): JobRunner['run'] {
  return (name, args, jobId) => {
    if (!Object.hasOwn(jobs, name)) {
      throw new Error(`Worker: job ${jobId} did not find function ${name}`);
    }
    return (jobs as Record<string, (...args: unknown[]) => unknown>)[name](...args);
  };
}

function getStack(error: unknown): string | undefined {
  const { stack, message } = (error ?? {}) as Partial<Error>;
  return stack || message;
}
