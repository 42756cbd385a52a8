/**
 * Devices of real people, as many as a test needs.
 *
 *     const phone = await startDevice(network, 1);
 *     await phone.do('rename', 'Ada');
 *     await phone.do('push');
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Network } from '../../../devnet/network';
import { runChild } from '../../node/testing/run_child';
import type { Actions, Call } from './device';

export interface Device {
  folder: string;
  do<Name extends keyof Actions>(
    name: Name,
    ...args: Parameters<Actions[Name]>
  ): Promise<Awaited<ReturnType<Actions[Name]>>>;
  /** As when the power fails. */
  kill(): Promise<void>;
}

/** Devices of one account have the same number. With a folder that was used before, it goes on there. */
export async function startDevice(
  { deployment }: Pick<Network, 'deployment'>,
  accountNumber: number,
  folder = mkdtempSync(path.join(tmpdir(), 'zelto-device-')),
): Promise<Device> {
  const module = new URL('./device.ts', import.meta.url);
  const child = runChild(module, [JSON.stringify(deployment), String(accountNumber), folder]);
  child.stdout?.resume();
  const calls = new Map<number, { resolve(value: never): void; reject(error: Error): void }>();
  const exit = once(child, 'exit').then(() => {
    for (const { reject } of calls.values()) reject(new Error('the device has ended'));
  });
  let count = 0;
  const ready = new Promise<void>((resolve, reject) => {
    child.on(
      'message',
      (message: { isReady?: true; call: number; value: never; error?: string }) => {
        if (message.isReady) {
          resolve();
          return;
        }
        const call = calls.get(message.call);
        calls.delete(message.call);
        if (message.error) call?.reject(new Error(message.error));
        else call?.resolve(message.value);
      },
    );
    void exit.then(() => reject(new Error('the device did not start')));
  });
  await ready;
  return {
    folder,
    do: (name, ...args) =>
      new Promise((resolve, reject) => {
        const call = ++count;
        calls.set(call, { resolve, reject });
        child.send({ call, name, args } satisfies Call);
      }),
    async kill() {
      child.kill('SIGKILL');
      await exit;
    },
  };
}

export async function endDevices(devices: Device[]): Promise<void> {
  await Promise.all(devices.map(device => device.kill()));
  for (const { folder } of devices) rmSync(folder, { recursive: true, force: true });
}
