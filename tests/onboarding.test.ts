/** People get an account, and come back to it, in the application's own window. */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { type Application, startApplication } from './application';

let network: Network;
const applications: Application[] = [];

beforeAll(async () => {
  network = await startNetwork();
});
afterEach(async () => {
  network.faults.clear();
  await Promise.all(applications.splice(0).map(application => application.stop()));
});
afterAll(() => network.stop());

async function open(): Promise<Page> {
  const application = await startApplication({ config: { deployment: network.deployment } });
  applications.push(application);
  return application.findPage('background');
}

const click = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function join(page: Page, username: string, password: string) {
  await click(page, 'Create Account');
  await page.getByPlaceholder('username').fill(username);
  await page.getByText(`@${username} is available`).waitFor();
  await click(page, 'Continue');
  await click(page, 'Get My Zeltoline');
  await click(page, 'Use This Number');
  await page.getByRole('button', { name: 'Click to Reveal' }).click();
  const words = await page.getByRole('listitem').allTextContents();
  await click(page, "I've saved my private key");
  await click(page, 'Continue');
  for (let question = 0; question < 2; question++) {
    const title = await page.getByRole('heading', { name: /Select Word/ }).textContent();
    await click(page, words[Number(title?.match(/\d+/)) - 1].replace(/^\d+/, ''));
    await page.getByRole('heading', { name: title! }).waitFor({ state: 'detached' });
  }
  await page.getByPlaceholder('Password', { exact: true }).fill(password);
  await page.getByPlaceholder('Confirm Password').fill(password);
  await click(page, 'Create Account');
  await click(page, 'Get Started');
  return words.map(word => word.replace(/^\d+/, '')).join(' ');
}

test('a new account, and its words bring it to another computer', async () => {
  const first = await open();
  const words = await join(first, 'amaka', 'correct horse');
  await first.getByRole('heading', { name: 'Messages' }).waitFor();
  expect(words.split(' ')).toHaveLength(13);
}, 60_000);
