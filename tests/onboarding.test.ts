/** Tests creating and restoring an account in the application's window. */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { generateMnemonic } from '../ts/identity/mnemonic';
import { type Application, closeRestarted, startApplication } from './application';

// Each test starts whole applications, the first one three of them, so a test may take four
// minutes.
vi.setConfig({ testTimeout: 240_000 });

const PASSWORD = 'correct horse';

let network: Network;
/**
 * `open` adds to this list and `afterEach` empties it, so `applications[0]` is the first
 * application of the running test.
 */
const applications: Application[] = [];

beforeAll(async () => {
  network = await startNetwork();
});
// The faults go first, so that no refused or unanswered request carries over to the next test.
// `splice(0)` empties the list while handing its content to `stop`. The network itself keeps
// running between tests.
afterEach(async () => {
  network.faults.clear();
  await Promise.all(applications.splice(0).map(application => application.stop()));
});
afterAll(() => network.stop());

async function open(): Promise<Page> {
  // Every application gets the same deployment, which is how a second one can restore an account
  // that the first one created.
  const application = await startApplication({ config: { deployment: network.deployment } });
  // Registered before the page is looked up, so `afterEach` stops the application even if
  // `findPage` fails.
  applications.push(application);
  return application.findPage('background');
}

const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });
/** Finds the current step of the onboarding. The previous step, which may still be sliding out, is inert. */
const stage = (page: Page) => page.locator('main > :not([inert])');
const findButton = (page: Page, name: string) =>
  stage(page).getByRole('button', { name, exact: true });
const click = (page: Page, name: string) => findButton(page, name).click();
const fill = (page: Page, field: string, text: string) =>
  stage(page).getByPlaceholder(field).fill(text);

/** Moves to the button with the Tab key and presses Enter. */
async function press(page: Page, name: string) {
  const button = findButton(page, name);
  await button.waitFor();
  // The Tab key skips disabled buttons, so the search for the focus has to wait until the button
  // is enabled.
  await expect.poll(() => button.isEnabled()).toBe(true);
  // The focus is checked before Tab is pressed, so a button that already has it gets Enter at
  // once. The limit ends the search if the focus goes round without reaching the button.
  for (let tabs = 0; tabs < 12; tabs++) {
    if (await button.evaluate(element => element === document.activeElement)) {
      return page.keyboard.press('Enter');
    }
    await page.keyboard.press('Tab');
  }
  throw new Error(`the Tab key does not reach "${name}"`);
}

/**
 * Returns the recovery words, separated by spaces. The caller must first make `POST /account/line`
 * fail once, because this function waits for that error.
 */
async function signUpByKeyboard(page: Page, username: string) {
  await press(page, 'Create Account');
  await heading(page, 'Choose a Username').waitFor();
  // Has to be in place before the typing that causes the lookup. The name is typed once, so the
  // window must repeat the refused lookup by itself.
  network.faults.add({ on: 'GET /account/username', refuse: true, times: 1 });
  await page.keyboard.type(username);
  await page.getByText("Couldn't reach Zelto App").waitFor();
  await page.getByText(`@${username} is available`).waitFor();
  await page.keyboard.press('Enter');
  await heading(page, 'Your Zeltoline').waitFor();
  await press(page, 'Get My Zeltoline');
  await page.getByText("Couldn't reach Zelto App").waitFor();
  await press(page, 'Get My Zeltoline');
  // The focus must already be on this button, since Enter follows without any Tab.
  await findButton(page, 'Use This Number').and(page.locator(':focus')).waitFor();
  await page.keyboard.press('Enter');
  await heading(page, 'Your Private Key').waitFor();
  await press(page, 'Click to Reveal Make sure no one is watching your screen.');
  const items = await page.getByRole('listitem').allTextContents();
  // The text of each list item starts with its position, so "7" followed by a word becomes the
  // word alone.
  const words = items.map(item => item.replace(/^\d+/, ''));
  await press(page, "I've saved my private key");
  await press(page, 'Continue');
  for (let question = 1; question <= 2; question++) {
    await page.getByText(`${question} of 2`).waitFor();
    const title = await heading(page, /Select Word/).textContent();
    // The title counts from 1: if it contains 7, the answer is `words[6]`. `Number` accepts the
    // match because an array with one string converts to that string.
    await press(page, words[Number(/\d+/.exec(title!)) - 1]);
  }
  await heading(page, 'Create a Password').waitFor();
  await page.keyboard.type(PASSWORD);
  await page.keyboard.press('Tab');
  await page.keyboard.type(PASSWORD);
  await page.keyboard.press('Enter');
  await heading(page, "You're All Set").waitFor();
  await press(page, 'Get Started');
  await heading(page, 'Messages').waitFor();
  return words.join(' ');
}

test('creates an account by keyboard, and restores it on other computers', async () => {
  network.faults.add({ on: 'POST /account/line', refuse: true, times: 1 });
  // The password step is submitted once, so the sign-up has to recover from the lost answer
  // without the user's help.
  network.faults.add({ on: 'POST /account/signup', loseAnswer: true, times: 1 });
  const first = await open();
  const words = await signUpByKeyboard(first, 'amaka');
  const line = await first.evaluate(() => String(window.getSettingValue('dudizuz-account-line')));
  await applications[0].end();

  const second = await open();
  await click(second, 'Log In');
  await fill(second, 'Zeltoline', line);
  // Changed in the middle of the login, to check below that restoring the account keeps this
  // setting.
  await second.evaluate(() => window.setSettingValue('zoom-factor-setting', 110));
  await fill(second, 'Password', PASSWORD);
  await click(second, 'Log In');
  // Only the first letters of a recovery word matter.
  await fill(second, '13 words', words.replace(/^.../, '$&x'));
  await click(second, 'Continue');
  await heading(second, 'Account restored').waitFor();
  await heading(second, 'Messages').waitFor();
  // The first word was typed with an extra "x" after its third letter, yet the setting must hold
  // the correct words.
  expect(await second.evaluate(() => window.getSettingValue('mnemonic'))).toBe(words);
  expect(await second.evaluate(() => window.getSettingValue('zoom-factor-setting'))).toBe(110);

  const third = await open();
  await click(third, 'Log In');
  await click(third, 'Forgot Password?');
  // Adds irregular spaces that the form has to ignore: 09123456789 would become " 09  123 456
  // 789".
  await fill(third, 'Zeltoline', line.replace(/^(..)(...)(...)/, ' $1  $2 $3 '));
  await fill(third, 'Private key', words);
  await fill(third, 'New Password', 'another one');
  await fill(third, 'Confirm Password', 'another one');
  await click(third, 'Reset Password');
  await heading(third, 'Messages').waitFor();
});

test('if the user quits while the account service does not answer, the next start shows the first screen again', async () => {
  // The request stays unanswered until `answer` is called, which leaves time to press Back during
  // the reset.
  const answer = network.faults.hold({ on: 'POST /account/reset' });
  const page = await open();
  await click(page, 'Log In');
  await click(page, 'Forgot Password?');
  await fill(page, 'Zeltoline', '09 123 456 789');
  await fill(page, 'Private key', await generateMnemonic());
  await fill(page, 'New Password', PASSWORD);
  await fill(page, 'Confirm Password', PASSWORD);
  const question = page.getByText("You can't go back any further");
  await click(page, 'Reset Password');
  await click(page, 'Back');
  await question.waitFor();
  // The dialog closes when the service has answered.
  answer();
  await question.waitFor({ state: 'detached' });
  // This time no answer comes, so the dialog stays until the user acts: first Escape to stay, then
  // Quit.
  network.faults.add({ on: 'POST /account/reset', hang: true });
  await click(page, 'Reset Password');
  await click(page, 'Back');
  await question.waitFor();
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'detached' });
  await click(page, 'Back');
  // The wait begins before the click, so that a quick restart is not missed.
  const restarted = applications[0].waitForRestart();
  await page.getByRole('button', { name: 'Quit' }).click();
  const newPage = await restarted;
  await newPage.getByText('Create Account').waitFor();
  await closeRestarted(applications[0], newPage);
});
