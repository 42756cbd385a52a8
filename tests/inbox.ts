/**
 * Starts the application with a new account in its own folder:
 *
 *     const inbox = await startInbox();
 *     await inbox.addFriend('Bisi');
 *     await inbox.openChat('Bisi');
 *     await inbox.stop();
 *
 * Test files use `shareInbox` in `shared_inbox.ts`, which starts and stops it. `inbox_page.ts` has the
 * functions that run in the window without the mouse.
 */
import path from 'node:path';
import type { Locator, Page } from 'playwright-core';
import type { DialogToOpen } from '../ts/shared/dialogs';
import { type Application, type ApplicationOptions, startApplication } from './application';
import { buildExtendedApplication } from './extended_application';
import type {} from './inbox_page';

export interface InboxOptions extends ApplicationOptions {
  /**
   * The module that is added to the page, by default `inbox_page.ts`. Any other module has to import
   * `inbox_page.ts`.
   */
  module?: string;
  /** The name of the account; "Amaka" by default. */
  name?: string;
  /** The recovery words of an existing account; a new one is made by default. */
  words?: string;
}

export async function startInbox(options?: InboxOptions): Promise<Inbox> {
  const inbox = new Inbox();
  await inbox.start(options);
  return inbox;
}

/** Opening a chat takes less than this, even on a busy machine. */
const OPENING_MS = 5000;

/** Methods named `find…` return a locator at once, even if the element does not exist yet. */
export class Inbox {
  /** Set by `start` and `restart`, like `page`. */
  application!: Application;
  page!: Page;
  private options: ApplicationOptions = {};

  async start({
    module = path.join(import.meta.dirname, 'inbox_page.ts'),
    name = 'Amaka',
    words,
    ...options
  }: InboxOptions = {}): Promise<void> {
    this.options = { ...options, root: await buildExtendedApplication(module) };
    await this.open(this.options);
    await this.page.evaluate(([name, words]) => window.inbox.register(name, words), [
      name,
      words,
    ] as const);
    await this.page.getByRole('heading', { name: 'Messages' }).waitFor();
  }

  /**
   * Ends the application and starts it again with its data. Returns the new page. `env` is added to that of
   * the first start.
   */
  async restart(password?: string, env?: Record<string, string>): Promise<Page> {
    await this.application.end();
    const { home } = this.application;
    await this.open({ ...this.options, home, env: { ...this.options.env, ...env } }, password);
    return this.page;
  }

  async stop(): Promise<void> {
    await this.application?.stop();
  }

  readId(): Promise<string> {
    return this.page.evaluate(() => window.inbox.ourId());
  }

  /**
   * Adds a contact who has accepted us, and whom we have accepted. Returns the account id, which is new
   * unless `id` is given.
   */
  addFriend(name: string, id?: string): Promise<string> {
    return this.page.evaluate(([name, id]) => window.inbox.addFriend(name, id), [
      name,
      id,
    ] as const);
  }

  /**
   * Clicks the chat in the list and waits until it is open. Clicks again if the window has ignored the click,
   * because the row had just moved there.
   */
  async openChat(name: string): Promise<void> {
    const header = this.page.getByTestId('header-conversation-name').getByText(name);
    for (let isOpen = false; !isOpen; ) {
      await this.findChat(name).click();
      isOpen = await header.waitFor({ timeout: OPENING_MS }).then(
        () => true,
        () => false,
      );
    }
  }

  /** Clicks a button of the rail, such as "Status" or "Settings". */
  async openSection(name: string): Promise<void> {
    const rail = this.page.getByRole('navigation');
    await rail.getByRole('button', { name, exact: true }).click();
  }

  async openDialog(dialog: DialogToOpen): Promise<Locator> {
    await this.page.evaluate(options => window.inbox.openDialog(options), dialog);
    return this.findDialog(dialog.name);
  }

  /** Right-clicks the target and returns the texts of the menu. */
  async openMenu(target: Locator): Promise<string[]> {
    await target.click({ button: 'right' });
    const items = this.page.getByRole('menuitem');
    await items.last().waitFor();
    return (await items.allTextContents()).map(text => text.replace(ICON, ''));
  }

  /**
   * Waits for a notice and closes it. Doesn't use the mouse, which waits until the notice has stopped moving:
   * on a busy machine, it may have closed by itself before that.
   */
  async closeNotice(text: string): Promise<void> {
    const notice = this.page.getByTestId('vessa-toast').filter({ hasText: text });
    await notice.dispatchEvent('click');
    await notice.waitFor({ state: 'detached' });
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.page.keyboard.press(key);
  }

  /** Finds a button by its whole name. */
  findButton(name: string): Locator {
    return this.page.getByRole('button', { name, exact: true });
  }

  /** Finds a row in the list of chats. */
  findChat(name: string): Locator {
    return this.page.getByTestId('chat-list').getByRole('button', { name }).first();
  }

  findDialog(name: DialogToOpen['name']): Locator {
    return this.page.locator(`[data-modal-id=${name}]`);
  }

  /** Finds the newest message of the open chat that contains the text. */
  findMessage(text: string): Locator {
    return this.page.locator('[id^=msg-]', { hasText: text }).last();
  }

  /** Finds the text field of the composer. */
  findDraft(): Locator {
    return this.page.getByTestId('message-input-text-area');
  }

  private async open(options: ApplicationOptions, password?: string): Promise<void> {
    this.application = await startApplication(options);
    if (password) {
      const field = (await this.application.findPage('password')).getByPlaceholder(
        'Enter password',
      );
      await field.fill(password);
      await field.press('Enter');
    }
    this.page = await this.application.findPage('background');
    await this.page.waitForFunction(() => window.inbox);
  }
}

/** Icons are characters of a special font. They are removed from the texts of menus. */
const ICON = /[\ue000-\uf8ff]/g;
