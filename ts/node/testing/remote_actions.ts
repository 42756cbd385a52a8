/**
 * Runs a module in a child process for tests. The test can call the module's functions and kill the process.
 */
import { runChild } from './run_child';

type Actions = Record<string, (...args: never[]) => unknown>;

export interface RemoteProcess<Known extends Actions> {
  do<Name extends keyof Known>(
    name: Name,
    ...args: Parameters<Known[Name]>
  ): Promise<Awaited<ReturnType<Known[Name]>>>;
  /** Kills the process at once, which simulates a power cut. */
  kill(): Promise<void>;
}

interface Call {
  call: number;
  name: string;
  args: never[];
}

type Answer = { isReady: true } | { call: number; value: never; error?: string };

/** Starts to answer the calls of the test. Call it at the end of the child process's module. */
export function serveActions(actions: Actions): void {
  process.on('message', async ({ call, name, args }: Call) => {
    try {
      process.send?.({ call, value: await actions[name](...args) });
    } catch (error) {
      process.send?.({ call, error: String((error as Error).stack ?? error) });
    }
  });
  process.on('disconnect', () => process.exit());
  process.send?.({ isReady: true });
}

export async function startRemoteProcess<Known extends Actions>(
  module: URL,
  args: string[],
): Promise<RemoteProcess<Known>> {
  const child = runChild(module, args);
  child.stdout?.resume();
  const calls = new Map<number, { resolve(value: never): void; reject(error: Error): void }>();
  let hasEnded = false;
  const exit = new Promise<void>(resolve => {
    child.once('exit', () => {
      hasEnded = true;
      for (const { reject } of calls.values()) reject(new Error('the process has ended'));
      resolve();
    });
  });
  let count = 0;
  await new Promise<void>((resolve, reject) => {
    child.on('message', (message: Answer) => {
      if ('isReady' in message) {
        resolve();
        return;
      }
      const call = calls.get(message.call);
      calls.delete(message.call);
      if (message.error) call?.reject(new Error(message.error));
      else call?.resolve(message.value);
    });
    void exit.then(() => reject(new Error('the process did not start')));
  });
  return {
    do: (name, ...args) =>
      new Promise((resolve, reject) => {
        if (hasEnded) {
          reject(new Error('the process has ended'));
          return;
        }
        const call = ++count;
        calls.set(call, { resolve, reject });
        // Ignore errors: sending fails only if the process is ending, and `exit` then rejects the call.
        child.send({ call, name, args }, () => {});
      }),
    async kill() {
      child.kill('SIGKILL');
      await exit;
    },
  };
}
