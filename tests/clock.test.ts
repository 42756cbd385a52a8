/** Runs the application with a clock that is a week off and is corrected while the window is open. */
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { makeTestAccount } from '../ts/data/testing/test_account';
import { writeStatus } from '../ts/messaging/statuses/bodies';
import { type SentContent, seal } from '../ts/messaging/testing/connect_messenger';
import { DURATION } from '../ts/util/constants';
import { fromUInt8ArrayToBase64 } from '../ts/util/string';
import type {} from './clock_page';
import { makeOwnClock } from './own_clock';
import { sharePeople } from './shared_inbox';

const BISI = 2;
const PATIENCE = { timeout: 20_000 };
const HOUR = DURATION.HOURS;
/**
 * Timers are in seconds. This one lasts an hour and starts when the message is read, the next one
 * lasts four hours from sending.
 */
const AFTER_READING = { expirationType: 1, expirationTimer: 3600 };
const AFTER_SENDING = { expirationType: 2, expirationTimer: 4 * 3600 };

/**
 * Only the application runs with this clock. Date.now() in the test stays right and serves as the
 * measure below.
 */
const clock = makeOwnClock();
afterAll(() => clock.remove());
const people = sharePeople(['Amaka'], {
  module: path.join(import.meta.dirname, 'clock_page.ts'),
  env: clock.env,
});
const [inbox] = people.inboxes;
let us: string;
let bisi: string;

beforeAll(async () => {
  us = await inbox.readId();
  bisi = (await makeTestAccount(BISI)).accountId;
  await inbox.addFriend('Bisi', bisi);
  await inbox.page.evaluate(id => window.clocked.trust(id), bisi);
});

/** Stores messages from Bisi in our swarm. Her clock is right. */
async function receive(contents: SentContent[]): Promise<void> {
  const storedAt = Date.now();
  for (const [index, data] of (await seal(BISI, us, contents)).entries()) {
    const { expirationTimer } = contents[index];
    // The swarm keeps a message as long as its timer runs, for example 4 * 3600 seconds, or 14
    // days if it has none.
    const life = expirationTimer ? Number(expirationTimer) * DURATION.SECONDS : 14 * DURATION.DAYS;
    people.network.nodes[0].context.messages.add(us, {
      namespace: 0,
      data: fromUInt8ArrayToBase64(data),
      storedAt,
      expiresAt: storedAt + life,
    });
  }
}

/**
 * Returns a text for each message: its content, the remaining hours of its timer, and whether it has a file.
 */
async function look(): Promise<string[]> {
  const messages = await inbox.page.evaluate(id => window.clocked.look(id), bisi);
  return messages.map(({ text, expiresAt, hasFile }) => {
    // Measured with the right clock and rounded, so 3.98 hours still give "4 h" and the running
    // time of the test does not matter. Without a timer the part is left out.
    const hours = expiresAt && `${Math.round((expiresAt - Date.now()) / HOUR)} h`;
    return [text, hours, hasFile && 'file'].filter(Boolean).join(', ');
  });
}

test('messages, files, statuses and timers work although the clock is a week off', async () => {
  // This message is cleared while the clock is still right. It must not come back after the
  // restarts, although the swarm still holds it.
  await receive([{ dataMessage: { body: 'cleared' }, ...AFTER_SENDING }]);
  await expect.poll(look, PATIENCE).toEqual(['cleared, 4 h']);
  await inbox.page.evaluate(id => window.clocked.clear(id), bisi);
  // Both lists grow through both rounds, so the second round also checks that everything from the
  // first has survived.
  const expected: string[] = [];
  const statuses: string[] = [];

  for (const [name, error] of [
    ['ahead', DURATION.WEEKS],
    ['behind', -DURATION.WEEKS],
  ] as const) {
    clock.setAhead(error);
    const page = await inbox.restart();
    // Makes sure that the application really sees the wrong time. Otherwise the rest would pass
    // without testing anything.
    expect(
      Math.abs((await page.evaluate(() => window.clocked.now())) - Date.now() - error),
    ).toBeLessThan(HOUR);
    expect(await look()).toEqual(expected);

    const { key, ...file } = await page.evaluate(() => window.clocked.upload('a list'));
    const attachments = [
      { ...file, key: new Uint8Array(key), contentType: 'text/plain', fileName: 'list.txt' },
    ];
    const text = `a status while ${name}`;
    await receive([
      { dataMessage: { body: `stays, ${name}` } },
      { dataMessage: { body: `after sending, ${name}` }, ...AFTER_SENDING },
      { dataMessage: { body: `after reading, ${name}` }, ...AFTER_READING },
      { dataMessage: { body: `with a file, ${name}`, attachments } },
      { dataMessage: { body: writeStatus({ textAttachment: { text, textStyle: 2 } }) } },
    ]);
    statuses.push(text);
    const readStatuses = () => inbox.page.evaluate(() => window.clocked.lookAtStatuses());
    await expect.poll(readStatuses, PATIENCE).toEqual(statuses);
    // The message with the file is the last one in the chat, since the status is not shown there.
    // The word "file" is added only once the file is there.
    await expect
      .poll(async () => (await look()).at(-1), PATIENCE)
      .toBe(`with a file, ${name}, file`);
    // Reading starts the timer of the third message, which therefore shows 1 h below.
    await page.evaluate(id => window.clocked.read(id), bisi);
    expected.push(
      `stays, ${name}`,
      `after sending, ${name}, 4 h`,
      `after reading, ${name}, 1 h`,
      `with a file, ${name}, file`,
    );
    expect(await look()).toEqual(expected);

    await page.getByRole('button', { name: 'Bisi' }).first().click();
    const readDay = () => page.locator('[id^=date-break]').first().textContent();
    // If the computer's clock is behind, the messages have a date in the future. The window then shows them
    // with today's date.
    const day = error > 0 ? await readDay() : '';
    // Corrects the clock without a restart, so the running window has to cope with a jump of a
    // week.
    clock.setAhead(0);
    await page.evaluate(([id, body]) => window.clocked.write(id, body), [
      bisi,
      `written, ${name}`,
    ] as const);
    const findOurs = async () => {
      const last = (await page.evaluate(id => window.clocked.look(id), bisi)).at(-1)!;
      // The new message has to carry the right time, within five minutes, and not one that is
      // still a week off.
      const isNow = Math.abs(last.sentAt! - Date.now()) < 5 * DURATION.MINUTES;
      return [last.text, last.status, isNow];
    };
    await expect.poll(findOurs, PATIENCE).toEqual([`written, ${name}`, 'sent', true]);
    expected.push(`written, ${name}`);
    // The jump must neither end a timer early nor lengthen it: the hours are the same as before.
    expect(await look()).toEqual(expected);
    expect(await readStatuses()).toEqual(statuses);
    // With the clock ahead, the label above the messages has to change after the correction. With
    // the clock behind, day is empty, so any label passes.
    await expect.poll(readDay, PATIENCE).not.toBe(day);
  }
}, 180_000);
