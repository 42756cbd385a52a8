/**
 * The application in its window, for a new account with a folder of its own:
 *
 *     const inbox = await startInbox();
 *     const id = await inbox.page.evaluate(() => window.inbox.addFriend('Bisi'));
 *     await inbox.page.getByRole('button', { name: 'Bisi' }).click();
 *     await inbox.stop();
 *
 * What a test does without the mouse stands in `inbox_page.ts`, or in a module of its own.
 */
import path from 'node:path';
import type { Page } from 'playwright-core';
import { type Application, type ApplicationOptions, startApplication } from './application';
import { buildExtendedApplication } from './extended_application';
import type {} from './inbox_page';

export interface Inbox {
  page: Page;
  application: Application;
  /** As after a restart of the computer. Gives the new window's page. `env` is added to the first one. */
  restart(password?: string, env?: Record<string, string>): Promise<Page>;
  stop(): Promise<void>;
}

export async function startInbox({
  module = path.join(import.meta.dirname, 'inbox_page.ts'),
  words,
  ...options
}: ApplicationOptions & {
  /** Imports `inbox_page.ts`. */
  module?: string;
  /** Of the account; it is a new one without them. */
  words?: string;
} = {}): Promise<Inbox> {
  const root = await buildExtendedApplication(module);
  const inbox: Inbox = {
    ...(await open({ ...options, root })),
    async restart(password, env) {
      await inbox.application.end();
      const { home } = inbox.application;
      Object.assign(
        inbox,
        await open({ ...options, root, home, env: { ...options.env, ...env } }, password),
      );
      return inbox.page;
    },
    stop: () => inbox.application.stop(),
  };
  await inbox.page.evaluate(known => window.inbox.register('Amaka', known), words);
  await inbox.page.getByRole('heading', { name: 'Messages' }).waitFor();
  return inbox;
}

async function open(
  options: ApplicationOptions,
  password?: string,
): Promise<Pick<Inbox, 'application' | 'page'>> {
  const application = await startApplication(options);
  if (password) {
    const field = (await application.findPage('password')).getByPlaceholder('Enter password');
    await field.fill(password);
    await field.press('Enter');
  }
  const page = await application.findPage('background');
  await page.waitForFunction(() => window.inbox);
  return { application, page };
}
