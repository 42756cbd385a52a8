/** Whoever deletes the account wants nothing of it to be left on this computer. */
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { expect, test } from 'vitest';
import type {} from './account_page';
import { startApplication } from './application';
import { buildExtendedApplication } from './extended_application';

const KEPT_FILES = ['attachments.noindex/ab/picture', 'zelto-status/picture'];

test('deleting the account erases its files, and the application starts anew', async () => {
  const root = await buildExtendedApplication(path.join(import.meta.dirname, 'account_page.ts'));
  const application = await startApplication({ root });
  const inFolder = (name: string) => path.join(application.userDataPath, name);
  const readKey = async () => JSON.parse(await readFile(inFolder('config.json'), 'utf8')).key;
  try {
    const page = await application.findPage('background');
    await page.waitForFunction(() => window.account);
    await page.evaluate(() => window.account.register());
    for (const file of KEPT_FILES) {
      await mkdir(path.dirname(inFolder(file)), { recursive: true });
      await writeFile(inFolder(file), 'picture');
    }
    const key = await readKey();

    const restarted = application.attachAfterRestart();
    // the page is gone before it can answer
    page.evaluate(() => window.account.delete()).catch(() => {});
    const browser = await restarted;
    const [newPage] = browser.contexts()[0].pages();
    await newPage.getByText('Create Account').waitFor();
    expect(await readKey()).not.toBe(key);
    expect(KEPT_FILES.filter(file => existsSync(inFolder(file)))).toEqual([]);

    const closed = new Promise(resolve => browser.once('disconnected', resolve));
    await newPage.close({ runBeforeUnload: true });
    await closed;
  } finally {
    await application.stop();
  }
}, 120_000);
