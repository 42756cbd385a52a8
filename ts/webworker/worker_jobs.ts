/** What the application and its workers say to each other: one request and one reply for each job. */
import type { LogLevel } from '../util/log_entry';
import { cleanArgs, setLogAtLevel } from '../util/logger';

export type WorkerJobRequest = [jobId: number, name: string, ...args: unknown[]];

/** A failed job has a text, which is never empty, and no result. */
export type WorkerJobReply = [jobId: number, error: string | null, result?: unknown];

/** What a worker logs on the way, between its replies. */
export interface WorkerLogLine {
  level: LogLevel;
  text: string;
}

/** The worker's end of the line: the global scope of a web worker, or a thread's parent port. */
interface JobLine {
  postMessage(message: WorkerJobReply | WorkerLogLine, options?: { transfer: ArrayBuffer[] }): void;
  addEventListener(type: 'message', listener: (event: { data: unknown }) => void): void;
}

interface JobRunner {
  run: (name: string, args: unknown[], jobId: number) => unknown;
  /** What the job's caller reads; the stack by default, since it crosses no further border. */
  describeError?: (error: unknown) => string | undefined;
  /** The worker keeps nothing of its results. Their bytes are handed over, not copied. */
  givesAwayResults?: boolean;
}

/** Call this while the worker's module loads: what arrives before anyone listens is lost. */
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
      line.postMessage([jobId, describeError(error) || 'unknown error']);
    }
  });
}

function findBuffers(result: unknown): ArrayBuffer[] {
  if (typeof result !== 'object' || result === null) return [];
  const values = result instanceof Uint8Array ? [result] : Object.values(result);
  // others are parts of something larger
  const whole = values.filter(
    value => value instanceof Uint8Array && value.length === value.buffer.byteLength,
  );
  return [...new Set(whole.map(value => value.buffer))];
}

/** Only the application can write to the log files. Keys and contents stay behind. */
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
