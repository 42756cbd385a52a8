/*
 * Runs the built application through registration, deletion and the restart that follows, and
 * compares the files on disk at each stage. It prepares the profile folder before the first start,
 * so the folder's path must match the one that startApplication derives from the same home. The
 * sample files are written twice: the first set must be gone after registration, the second after
 * deletion.
 */
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import type {} from './account_page';
import { closeRestarted, startApplication } from './application';
import { buildExtendedApplication } from './extended_application';

const KEPT_FILES = ['attachments.noindex/ab/picture', 'zelto-status/picture'];

/**
 * The recursive mkdir also creates the user data folder itself, which the writes of config.json
 * and the marker rely on.
 */
async function writeKeptFiles(userDataPath: string) {
  for (const file of KEPT_FILES.map(name => path.join(userDataPath, name))) {
    await mkdir(path.dirname(file), { recursive: true });
    await writeFile(file, 'picture');
  }
}

test('deletes the account’s files and restarts the application', async () => {
  const root = await buildExtendedApplication(path.join(import.meta.dirname, 'account_page.ts'));
  const home = await mkdtemp(path.join(tmpdir(), 'zelto-application-'));
  const userDataPath = path.join(home, 'ZeltoApp-development-test-integration');
  const inFolder = (name: string) => path.join(userDataPath, name);
  // Returns names instead of a boolean, so a failed comparison shows which file was left.
  const listKeptFiles = () => KEPT_FILES.filter(file => existsSync(inFolder(file)));
  // Simulate that an earlier account was only partly deleted, because the deletion was interrupted.
  await writeKeptFiles(userDataPath);
  await writeFile(inFolder('config.json'), '{ "key": "former", "dbHasPassword": true }');
  await writeFile(inFolder('erasure-unfinished'), '');
  const application = await startApplication({ root, home });
  const readKey = async () => JSON.parse(await readFile(inFolder('config.json'), 'utf8')).key;
  try {
    const page = await application.findPage('background');
    await page.waitForFunction(() => window.account);
    await page.evaluate(() => window.account.register());
    expect(listKeptFiles()).toEqual([]);
    await writeKeptFiles(userDataPath);
    const key = await readKey();

    // Called before the deletion and not awaited yet: it first removes the old port file, so that
    // it can't connect to the process that is ending.
    const restarted = application.waitForRestart();
    // Ignore the error: the page closes before it can answer.
    page.evaluate(() => window.account.delete()).catch(() => {});
    const newPage = await restarted;
    await newPage.getByText('Create Account').waitFor();
    expect(await readKey()).not.toBe(key);
    expect(listKeptFiles()).toEqual([]);
    expect(existsSync(inFolder('erasure-unfinished'))).toBe(false);

    // The application object only holds the process that it spawned, so stop() alone would not end
    // the restarted one.
    await closeRestarted(application, newPage);
  } finally {
    await application.stop();
  }
}, 120_000);
