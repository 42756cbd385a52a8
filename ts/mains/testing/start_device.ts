/**
 * Starts devices for tests.
 *
 *     const phone = await startDevice(network, 1);
 *     await phone.do('rename', 'Ada');
 *     await phone.do('push');
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Network } from '../../../devnet/network';
import { type RemoteProcess, startRemoteProcess } from '../../node/testing/remote_actions';
import type { Actions } from './device';

export interface Device extends RemoteProcess<Actions> {
  folder: string;
}

/**
 * Starts a device. Devices with the same account number belong to one account. If `folder` was used before,
 * the device continues with its data.
 */
export async function startDevice(
  { deployment }: Pick<Network, 'deployment'>,
  accountNumber: number,
  folder = mkdtempSync(path.join(tmpdir(), 'zelto-device-')),
): Promise<Device> {
  const module = new URL('./device.ts', import.meta.url);
  const args = [JSON.stringify(deployment), String(accountNumber), folder];
  return { folder, ...(await startRemoteProcess<Actions>(module, args)) };
}

/** Starts several devices. `owners` maps the name of each device to the number of its test account. */
export async function startNamedDevices<Name extends string>(
  network: Network,
  owners: Record<Name, number>,
): Promise<{ devices: Record<Name, Device>; ids: Record<Name, string> }> {
  const names = Object.keys(owners) as Name[];
  const started = await Promise.all(names.map(name => startDevice(network, owners[name])));
  const accounts = await Promise.all(started.map(device => device.do('getAccountId')));
  const byName = <Value>(values: Value[]) =>
    Object.fromEntries(names.map((name, index) => [name, values[index]])) as Record<Name, Value>;
  return { devices: byName(started), ids: byName(accounts) };
}

export async function endDevices(devices: Device[]): Promise<void> {
  await Promise.all(devices.map(device => device.kill()));
  for (const { folder } of devices) rmSync(folder, { recursive: true, force: true });
}
