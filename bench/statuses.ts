/** Measures how long the window is blocked while a photo status is sent to all contacts. */
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { type Network, startNetwork } from '../devnet/network';
import startDisplay from '../tests/display';
import { startInbox } from '../tests/inbox';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import type { Row } from './row';
import type {} from './statuses_page';

const CONTACTS = 500;

export async function benchStatuses(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  const network = await startNetwork();
  const inbox = await startInbox({
    module: path.join(getAppRootPath(), 'bench/statuses_page.ts'),
    config: { deployment: network.deployment },
  });
  const { page } = inbox;
  const watch = async (run: () => Promise<unknown>) => {
    await page.evaluate(() => window.benchStatuses.startWatching());
    await run();
    return page.evaluate(() => window.benchStatuses.stopWatching());
  };
  try {
    const ids = await page.evaluate(count => window.benchStatuses.addContacts(count), CONTACTS);
    // Wait until the new contacts are saved and shown.
    await setTimeout(5000);
    const start = performance.now();
    const busy = await watch(async () => {
      if (!(await page.evaluate(() => window.benchStatuses.postPhoto()))) {
        throw new Error('The photo was not posted');
      }
      while (!ids.every(id => hasMessage(network, id))) await setTimeout(100);
    });
    const duration = performance.now() - start;
    const atRest = await watch(() => setTimeout(duration));
    return [
      {
        what: `longest standstill while a photo goes to ${CONTACTS} contacts (${(duration / 1000).toFixed()} s)`,
        ours: `${busy.toFixed()} ms`,
        beside: `${atRest.toFixed()} ms (the same time at rest)`,
        ratio: busy / atRest,
        aim: 2,
      },
    ];
  } finally {
    await inbox.stop();
    await network.stop();
    stopDisplay();
  }
}

const hasMessage = ({ nodes: [{ context }] }: Network, id: string) =>
  [...context.messages.listAfter(id, 0, '')].length > 0;
