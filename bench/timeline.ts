/** Measures in a real window how long chats take to open, and how smoothly they scroll. */
import type { Page } from 'playwright-core';
import type {} from '../ts/screens/conversation/timeline/testing/timeline_page';
import { findMedian } from './measure';
import type { Row } from './row';
import { withInbox } from './with_inbox';

/**
 * Fills three chats in one window and compares opening times and scrolling with baselines taken in
 * the same window. Clicks are timed first, then the steps behind an opening, and scrolling last,
 * because that measurement replaces the message list with a plain one. The functions that run in
 * the page are sent there as source text, so they cannot see this module's constants or imports
 * and get what they need as one argument.
 */
const PAGE_MODULE = 'ts/screens/conversation/timeline/testing/timeline_page.ts';
const OPENINGS = 20;
const MESSAGES = 5000;

export async function benchTimeline(): Promise<Row[]> {
  return withInbox({ module: PAGE_MODULE }, async ({ page }) => {
    const longId = await addChat(page, 'Long', 100_000);
    await addChat(page, 'Short', 100);
    await addChat(page, 'Read', MESSAGES);
    const times: [number[], number[]] = [[], []];
    // Switching between the two chats makes each click open a chat that is not open yet, which
    // openChat needs to notice the change. It also spreads slow moments of the machine over both
    // series.
    for (let round = 0; round < OPENINGS; round++) {
      times[0].push(await page.evaluate(openChat, 'Long'));
      times[1].push(await page.evaluate(openChat, 'Short'));
    }
    const [long, short] = times.map(findMedian);
    const openings = await page.evaluate(measureOpenings, [longId, OPENINGS] as const);
    // Takes the median of each part separately, so the three numbers may come from different
    // openings.
    const [store, database, change] = (['store', 'database', 'change'] as const).map(part =>
      findMedian(openings.map(opening => opening[part])),
    );
    // The scrolling test works on whichever chat is open, so this one must be opened first.
    await page.evaluate(openChat, 'Read');
    // The ratio below divides by at least 1: with 6 late frames against 0 it is 6, not infinity.
    const [ours, bare] = await page.evaluate(countLateFrames, MESSAGES);
    return [
      {
        what: 'click on a chat with 100,000 messages, until it is painted',
        ours: `${long.toFixed(0)} ms`,
        beside: `${short.toFixed(0)} ms (100 messages)`,
        ratio: long / short,
        aim: 1.1,
      },
      {
        what: 'the same chat, until its messages are in the store',
        ours: `${store.toFixed(1)} ms`,
        beside: `${database.toFixed(1)} ms (the answer of the database) + ${change.toFixed(1)} ms (any change of the store)`,
        ratio: store / (database + change),
        aim: 2,
      },
      {
        what: `late frames while scrolling up through ${MESSAGES} messages`,
        ours: String(ours),
        beside: `${bare} (the same texts in a bare list)`,
        ratio: ours / Math.max(bare, 1),
        aim: 1.5,
      },
    ];
  });
}

/** Returns the id of the new chat. */
async function addChat(page: Page, name: string, count: number): Promise<string> {
  const id = await page.evaluate(
    async ([name, count]) => {
      const friendId = await window.inbox.addFriend(name);
      await window.timeline.fill(friendId, count);
      return friendId;
    },
    [name, count] as const,
  );
  // openChat looks for the row once and does not wait for it, so the row must be in the list
  // before this returns.
  await page.getByTestId('chat-list').getByRole('button', { name }).waitFor();
  return id;
}

/** Runs in the page. Opens the chat several times, and returns how long each part took. */
async function measureOpenings([id, rounds]: readonly [string, number]) {
  const openings: Array<{ store: number; database: number; change: number }> = [];
  // Each opening finishes before the next begins, so they do not slow each other down.
  while (openings.length < rounds) openings.push(await window.timeline.measureOpening(id));
  return openings;
}

/** Runs in the page. Returns the milliseconds from the click to the frame that shows the messages. */
async function openChat(name: string): Promise<number> {
  const rows = [...document.querySelectorAll('[data-testid="chat-list"] [role="button"]')];
  const row = rows.find(one => one.textContent?.includes(name))!;
  // Remembers the first message element of the chat shown before, or null if there is none. The
  // new chat counts as open once a different element is in that place. Clicking the chat that is
  // already open could therefore wait forever.
  const before = document.querySelector('[id^="msg-"]');
  const start = performance.now();
  row.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  const hasOpened = () => {
    const first = document.querySelector('[id^="msg-"]');
    return first !== null && first !== before;
  };
  // Checks once per frame. The callback runs before the browser paints that frame, so the time is
  // not taken yet.
  while (!hasOpened()) await new Promise(requestAnimationFrame);
  // A message posted from a frame callback arrives as a separate task, normally after that frame
  // is painted. This way the time includes the painting.
  const { port1, port2 } = new MessageChannel();
  return new Promise(resolve => {
    port1.onmessage = () => resolve(performance.now() - start);
    port2.postMessage(undefined);
  });
}

/**
 * Runs in the page. Scrolls the open chat from its end to its beginning, then a plain list of the same
 * length. Returns how many frames were late in each.
 */
async function countLateFrames(messageCount: number): Promise<[number, number]> {
  const FRAME_MS = 1000 / 60;
  const STEP_PX = 120;
  const view = document.getElementById('messages-container')!;
  // Reaching the top is not enough while older messages are still being loaded, so the text of the
  // oldest message marks the real beginning.
  const isBeginning = () => view.querySelector('.message-body')?.textContent === 'Message 1';
  const ours = await read(view, isBeginning);

  // Copies the element with its attributes but without its children, so the plain list keeps the
  // same id and classes. It takes the place of the original, so both are measured at the same spot
  // in the page.
  const bare = view.cloneNode() as HTMLElement;
  for (let index = 1; index <= messageCount; index++) {
    bare.append(Object.assign(document.createElement('p'), { textContent: `Message ${index}` }));
  }
  view.replaceWith(bare);
  const beside = await read(bare, () => true);
  return [ours, beside];

  async function read(list: HTMLElement, isAllLoaded: () => boolean): Promise<number> {
    // The browser limits this to the largest possible position, which is the end of the list.
    list.scrollTop = list.scrollHeight;
    let lateFrames = 0;
    let last = await new Promise(requestAnimationFrame);
    // Goes on at the top until everything is loaded. Positions below 0 are set to 0 by the
    // browser, so further steps do no harm.
    while (list.scrollTop > 0 || !isAllLoaded()) {
      list.scrollTop -= STEP_PX;
      const now = await new Promise(requestAnimationFrame);
      // At 60 frames per second a frame takes 16.7 ms, so one counts as late after 25 ms. A long
      // pause counts once, however many frames it skipped.
      if (now - last > 1.5 * FRAME_MS) lateFrames += 1;
      last = now;
    }
    return lateFrames;
  }
}
