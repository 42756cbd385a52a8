/** Tests failures during the start: the window opens or reports them, and nothing is lost. */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { closeRestarted, connectToBrowser, runProgram } from './application';
import { type Inbox, startInbox } from './inbox';

vi.setConfig({ testTimeout: 120_000, hookTimeout: 180_000 });

/**
 * All tests use this one account. The chat with Bisi is their sign that the stored data has been
 * opened.
 */
let inbox: Inbox;
beforeAll(async () => {
  inbox = await startInbox();
  await inbox.page.evaluate(() => window.inbox.addFriend('Bisi'));
  // An init script takes effect from the next load on, so `startWithout` has to reload the page.
  await inbox.page.addInitScript(breakCalls);
});
afterAll(() => inbox.stop());

/** Runs before the page's scripts. Makes the first database call of each given name fail. */
function breakCalls() {
  // Pages such as `about:blank` have no host and may refuse access to the session storage.
  if (!location.host) return;
  const broken = new Set(sessionStorage.getItem('broken')?.split(' '));
  // The list is deleted as soon as it has been read, so a later reload works normally again.
  sessionStorage.removeItem('broken');
  const send = globalThis.sendToMainProcess;
  globalThis.sendToMainProcess = frame => {
    // Finds the name of the database call in the message. For
    // `"call",7,"sql-channel",[3,"getAllItems"` it is `getAllItems`. Other messages give undefined
    // and pass unchanged.
    const name = /"call",\d+,"sql-channel",\[\d+,"(\w+)"/.exec(frame)?.[1];
    // `delete` returns true only the first time, so a repeated call succeeds. The failing one is
    // sent under a name that isn't a database call, and so the error comes from the main process
    // as a real one would.
    send(name && broken.delete(name) ? frame.replace(`"${name}"`, '"nothing"') : frame);
  };
}

/**
 * The session storage survives a reload in the same tab, which carries the names over to
 * `breakCalls`. The function returns before the new page has loaded.
 */
async function startWithout(calls: string) {
  const { page } = inbox;
  await page.evaluate(names => sessionStorage.setItem('broken', names), calls);
  await page.keyboard.press('F5');
}

/**
 * Reads `inbox.page` at each call rather than keeping one page.
 */
const findChat = () => inbox.page.getByRole('button', { name: 'Bisi' });

test('shows the chats although database calls for saving, cleaning up and resuming fail', async () => {
  // The old page still shows the chat after F5. Waiting for the new document keeps `findChat` from
  // finding the old button.
  const page = inbox.page.waitForEvent('domcontentloaded');
  await startWithout(
    'createOrUpdateItem cleanSeenMessages cleanLastHashes getOutgoingNeitherSentNorFailed ' +
      'getOutgoingWithoutExpiresAt saveConfigDump resetAttachmentDownloadPending ' +
      'getNextExpiringMessage getNextAttachmentDownloadJobs',
  );
  await page;
  await findChat().waitFor();
});

test.each(['getAllItems', 'getAllConversations'])(
  'shows an error if the database call %s fails at the start',
  async call => {
    const { page } = inbox;
    await startWithout(call);
    await page.getByText(`(${call})`).waitFor();
    await page.getByRole('button', { name: 'Export Logs' }).waitFor();
    // An offer to create an account would suggest that the user's data is gone, although it just
    // couldn't be read.
    expect(await page.getByRole('button', { name: 'Create Account' }).count()).toBe(0);
    // The data must be intact, so a start without faults shows the chat again.
    await startWithout('');
    await findChat().waitFor();
  },
);

test('opens an account even if the settings that mark it as registered are damaged', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    await window.setSettingValue('chromiumRegistrationDone', 'damaged');
    await window.setSettingValue('chromiumRegistrationDoneEver', 'damaged');
  });
  await startWithout('');
  await findChat().waitFor();
});

test('reloads a crashed page', async () => {
  const { page } = inbox;
  const session = await page.context().newCDPSession(page);
  const crash = page.waitForEvent('crash');
  // The crashing page may never answer this command properly, so the test waits for the event and
  // ignores an error of the call.
  session.send('Page.crash').catch(() => {});
  await crash;
  // The test library can't use a page after a crash, so connect to the browser again.
  const browser = await connectToBrowser(path.join(inbox.application.userDataPath, 'browser'));
  const [again] = browser.contexts()[0].pages();
  await again.getByRole('button', { name: 'Bisi' }).waitFor();
  await browser.close();
});

test('opens soon if the user starts the application again while a hanging action delays closing', async () => {
  // The page object of the previous test has crashed, so this test needs a new process.
  const page = await inbox.restart();
  const { application } = inbox;
  const log = path.join(application.userDataPath, 'logs/main.log');
  const { length } = await readFile(log, 'utf8');
  const readLog = async () => (await readFile(log, 'utf8')).slice(length);
  await page.evaluate(() => {
    window.inbox.hang();
    // Turn off the page's own limit of 30 s, so that only the second start can end the wait.
    const { setTimeout } = window;
    // Drops just the timers of exactly 30 s and passes the others on, so the rest of the page
    // keeps working.
    const start = (task: () => void, pause: number) =>
      pause === 30_000 ? 0 : setTimeout(task, pause);
    Object.assign(window, { setTimeout: start });
  });
  application.process.kill('SIGTERM');
  // The second start must come after closing has begun. Before that, it would only show the
  // running window.
  await expect.poll(readLog).toContain('Requesting close of mainWindow');
  const restarted = application.waitForRestart();
  expect(await once(runProgram(application.home, {}), 'exit')).toEqual([0, null]);
  const newPage = await restarted;
  await newPage.getByRole('button', { name: 'Bisi' }).waitFor();
  // The page must have answered the request to close, although the action still hangs. Being
  // killed would leave no such message.
  expect(await readLog()).toContain('requestShutdown: Response received');
  await closeRestarted(application, newPage);
});
