/** Measures the time from the start of the program until a click has opened a chat. */
import path from 'node:path';
import { startNetwork } from '../devnet/network';
import startDisplay from '../tests/display';
import { type Inbox, startInbox } from '../tests/inbox';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import type {} from '../ts/screens/window/testing/crowd_page';
import type { Row } from './row';

const MANY = 10_000;
const FEW = 10;
const ROUNDS = 3;
const PAGE_MODULE = 'ts/screens/window/testing/crowd_page.ts';

export async function benchFirstClick(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  const network = await startNetwork();
  const module = path.join(getAppRootPath(), PAGE_MODULE);
  const open = () => startInbox({ module, config: { deployment: network.deployment } });
  // The order counts: the first inbox gets the many chats and the second the few, and `best` uses
  // the same indexes.
  const inboxes = [await open(), await open()];
  try {
    for (const [index, count] of [MANY, FEW].entries()) {
      await inboxes[index].page.evaluate(chats => window.fillWithChats(chats), count);
      // Contacts are shared from the page that the restart returns, because the page that filled
      // in the chats belongs to the previous run.
      await (await inboxes[index].restart()).evaluate(() => window.shareContacts());
    }
    // Alternate between the window with many chats and the one with few, so that other work of the machine
    // slows down both.
    const best = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
    // Keeps the shortest of three starts for each window. Starting from infinity lets the first
    // round always set a value.
    for (let round = 0; round < ROUNDS; round++) {
      for (const [index, inbox] of inboxes.entries()) {
        best[index] = Math.min(best[index], await measureStart(inbox));
      }
    }
    return [
      {
        what: 'start the program until a click has opened one of 10,000 chats',
        ours: `${best[0].toFixed()} ms`,
        beside: `${best[1].toFixed()} ms (with 10)`,
        ratio: best[0] / best[1],
        aim: 2,
      },
    ];
  } finally {
    // Stops things in the reverse order of their start, also after an error: the programs first,
    // then the network and the display they use.
    for (const inbox of inboxes) await inbox.stop();
    await network.stop();
    stopDisplay();
  }
}

/**
 * Ends the running program before the clock starts, so that its shutdown isn't counted, and stops
 * the clock once the chat's header shows a name.
 */
async function measureStart(inbox: Inbox): Promise<number> {
  await inbox.application.end();
  const start = performance.now();
  const page = await inbox.restart();
  // A timeout of 0 turns off the time limit of the click, so a very slow start is measured instead
  // of failing. The click itself waits until the button can be used.
  await page.getByTestId('chat-list').getByRole('button').first().click({ timeout: 0 });
  await page.getByTestId('header-conversation-name').waitFor();
  return performance.now() - start;
}
