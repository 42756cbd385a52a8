/** Starts a separate browser for a single small window, if the application has no working window. */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { Browser } from './browser';
import { findBrowser } from './find_browser';
import type { PageTarget } from './targets';
import { describeWindowStart, type WindowLook } from './window_start';

/**
 * The first title of the window. It must not contain anything private: the browser gets it as an argument,
 * and all users of the computer can see the arguments of running programs.
 */
const FIRST_TITLE = 'Message';

export type PlainWindow = PageTarget & {
  /** Runs code in the empty page and waits for its answer. */
  run(code: string): Promise<unknown>;
  end(): Promise<void>;
};

export async function openPlainWindow(look: Omit<WindowLook, 'title'>): Promise<PlainWindow> {
  const profileFolder = await mkdtemp(path.join(tmpdir(), 'window-'));
  const removeProfile = () => rm(profileFolder, { recursive: true, force: true });
  try {
    const { browser, firstPage } = await Browser.start(
      {
        program: findBrowser(),
        profileFolder,
        appName: 'dialog',
        hungAfterMs: 30_000,
        hasDebuggingPort: false,
      },
      describeWindowStart({ ...look, title: FIRST_TITLE }),
    );
    // The window may still be loading its first page, and we can't tell when that ends. So load another page
    // and wait for that one.
    await firstPage.session.send('Page.navigate', { url: 'data:text/html,' });
    return {
      ...firstPage,
      async run(expression) {
        const { result, exceptionDetails } = await firstPage.session.send('Runtime.evaluate', {
          expression,
          awaitPromise: true,
          returnByValue: true,
          userGesture: true,
        });
        if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
        return result.value;
      },
      async end() {
        await browser.end();
        await removeProfile();
      },
    };
  } catch (error) {
    await removeProfile();
    throw error;
  }
}
