/**
 * Starts the application for two friends who can call each other. The browser simulates their cameras and
 * microphones, but the calls go through a real relay.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Network } from '../devnet/network';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import type {} from './calls_page';
import { writeBrowser } from './fake_devices';
import type { Inbox } from './inbox';
import { People } from './people';

export interface Callers {
  network: Network;
  /** The window of Amaka, in which the chat with Bisi is open. */
  amaka: Inbox;
  bisi: Inbox;
  stop(): Promise<void>;
}

export async function startCallers(): Promise<Callers> {
  const folder = await mkdtemp(path.join(tmpdir(), 'zelto-calls-'));
  const people = new People(['Amaka', 'Bisi'], {
    module: path.join(getAppRootPath(), 'tests/calls_page.ts'),
    env: await writeBrowser(folder),
  });
  await people.start();
  const [amaka, bisi] = people.inboxes;
  await amaka.page.evaluate(() => window.inCalls.prepare('amaka'));
  await bisi.page.evaluate(() => window.inCalls.prepare('bisi1'));
  await amaka.openChat('Bisi');
  return {
    network: people.network,
    amaka,
    bisi,
    async stop() {
      await people.stop();
      await rm(folder, { recursive: true });
    },
  };
}

/** Finds a button by its whole name. */
export const button = ({ page }: Inbox, name: string) =>
  page.getByRole('button', { name, exact: true });
