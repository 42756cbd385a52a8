/** Measures how long the window is blocked while a photo status is sent to all contacts. */
import { setTimeout } from 'node:timers/promises';
import { type Network, startNetwork } from '../devnet/network';
import type { Row } from './row';
import type {} from './statuses_page';
import { withInbox } from './with_inbox';

const CONTACTS = 500;
/**
 * The page should never be blocked for longer. A single frame would be too strict: the browser's garbage
 * collection alone takes about 15 ms.
 */
const TWO_FRAMES_MS = 2000 / 60;

export async function benchStatuses(): Promise<Row[]> {
  const network = await startNetwork();
  return withInbox({ module: 'bench/statuses_page.ts', network }, async ({ page }) => {
    const watch = async (run: () => Promise<unknown>) => {
      await page.evaluate(() => window.benchStatuses.startWatching());
      await run();
      return page.evaluate(() => window.benchStatuses.stopWatching());
    };
    const ids = await page.evaluate(count => window.benchStatuses.addContacts(count), CONTACTS);
    await page.evaluate(() => window.benchStatuses.drawPhoto());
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
        what: `longest time that the page is blocked while a photo is sent to ${CONTACTS} contacts (${(duration / 1000).toFixed()} s)`,
        ours: `${busy.toFixed()} ms`,
        beside: `${TWO_FRAMES_MS.toFixed()} ms (two frames; at rest the longest is ${atRest.toFixed()} ms)`,
        ratio: busy / TWO_FRAMES_MS,
        aim: 1,
      },
    ];
  });
}

const hasMessage = ({ nodes: [{ context }] }: Network, id: string) =>
  [...context.messages.listAfter(id, 0, '')].length > 0;
