/** Starts two friends who can call each other, with fake devices of the browser and a real relay. */
import { chmod, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { type Network, startNetwork } from '../devnet/network';
import { findBrowser } from '../runtime/find_browser';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import type {} from './calls_page';
import { type Inbox, startInbox } from './inbox';

const FLAGS = '--use-fake-device-for-media-stream --allow-loopback-in-peer-connection';

export interface Callers {
  network: Network;
  /** Her chat with Bisi is open. */
  amaka: Inbox;
  bisi: Inbox;
  stop(): Promise<void>;
}

export async function startCallers(): Promise<Callers> {
  const network = await startNetwork();
  const folder = await mkdtemp(path.join(tmpdir(), 'zelto-calls-'));
  const browser = path.join(folder, 'browser');
  await writeFile(browser, `#!/bin/sh\nexec "${findBrowser()}" "$@" ${FLAGS}\n`);
  await chmod(browser, 0o755);
  const options = {
    config: { deployment: network.deployment },
    module: path.join(getAppRootPath(), 'tests/calls_page.ts'),
    env: { CHROMIUM_PATH: browser },
  };
  const [amaka, bisi] = await Promise.all([startInbox(options), startInbox(options)]);
  const [idOfAmaka, idOfBisi] = await Promise.all(
    [amaka, bisi].map(({ page }) => page.evaluate(() => window.inbox.ourId())),
  );
  await amaka.page.evaluate(id => window.inbox.addFriend('Bisi', id), idOfBisi);
  await bisi.page.evaluate(id => window.inbox.addFriend('Amaka', id), idOfAmaka);
  await amaka.page.evaluate(() => window.inCalls.prepare('amaka'));
  await bisi.page.evaluate(() => window.inCalls.prepare('bisi1'));
  await amaka.page.getByRole('button', { name: 'Bisi' }).first().click();
  return {
    network,
    amaka,
    bisi,
    async stop() {
      await Promise.all([amaka.stop(), bisi.stop()]);
      await network.stop();
      await rm(folder, { recursive: true });
    },
  };
}

/** Finds a button by its whole name. */
export const button = ({ page }: Inbox, name: string) =>
  page.getByRole('button', { name, exact: true });
