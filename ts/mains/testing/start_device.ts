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

export async function endDevices(devices: Device[]): Promise<void> {
  await Promise.all(devices.map(device => device.kill()));
  for (const { folder } of devices) rmSync(folder, { recursive: true, force: true });
}
