/**
 * Starts the whole application in a real window, with a fresh folder, and ends it.
 *
 *     const application = await startApplication();
 *     const page = await application.findPage('background');
 *     await page.getByText('Account').waitFor();
 *     await application.stop();
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, openSync } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import type {} from '../ts/mains/main_bridge';
import { getAppRootPath } from '../ts/node/settings/app_root_path';

/** How long a window may take to open on a busy machine. */
const PATIENCE_MS = 60_000;
/**
 * An address at which no network answers. Without any address, the application would join the local test
 * network, or start it.
 */
const NO_NETWORK = { deployment: { SEED_URLS: ['http://127.0.0.1:9/'] } };

/** The browser writes the port for testing tools into this file of its profile folder. */
const PORT_FILE = 'DevToolsActivePort';

export interface ApplicationOptions {
  /** The folder of the application. This checkout by default. */
  root?: string;
  /** The home folder, for example of an earlier run. A new one by default. */
  home?: string;
  /** Overwrites values of the files in `config/`, such as the deployment. */
  config?: object;
  env?: Record<string, string>;
  args?: string[];
  /** A file for the application's standard output, which is ignored by default. */
  output?: string;
}

export interface Application {
  home: string;
  userDataPath: string;
  process: ChildProcess;
  /** Resolves to the exit code when the application has ended. */
  exited: Promise<number | null>;
  /** Waits until the scripts of the page with this name have run, and returns the page. */
  findPage(name: 'background' | 'password' | 'about'): Promise<Page>;
  /** Waits for a restart and returns the page of the new process. Call it before the restart. */
  waitForRestart(): Promise<Page>;
  /**
   * Sends SIGTERM, as the operating system does before it shuts down. Resolves to the exit code, and keeps
   * the folder.
   */
  end(): Promise<number | null>;
  /** Ends the application and deletes its folder. */
  stop(): Promise<void>;
}

export async function startApplication(options: ApplicationOptions = {}): Promise<Application> {
  const home = options.home ?? (await mkdtemp(path.join(tmpdir(), 'zelto-application-')));
  const userDataPath = path.join(home, 'ZeltoApp-development-test-integration');
  // Delete the file with the browser's port. If the last run was killed, the file still contains its port,
  // which is no longer in use.
  const profileFolder = path.join(userDataPath, 'browser');
  const portFile = path.join(profileFolder, PORT_FILE);
  await rm(portFile, { force: true });
  const child = runProgram(home, options);
  let browser: Promise<Browser> | undefined;

  const exited = once(child, 'exit').then(([exitCode]) => exitCode as number | null);
  const end = async () => {
    await (await browser)?.close().catch(() => {});
    child.kill('SIGTERM');
    return exited;
  };
  return {
    home,
    userDataPath,
    process: child,
    exited,
    async findPage(name) {
      browser ??= connectToBrowser(profileFolder);
      const connected = await browser;
      const isWanted = (page: Page) => new URL(page.url()).pathname === `/${name}.html`;
      const page = await waitFor(`page "${name}"`, () =>
        connected.contexts()[0].pages().find(isWanted),
      );
      // Add a listener, so that the test library doesn't close the browser's dialogs itself.
      page.on('dialog', () => {});
      await page.waitForLoadState('load', { timeout: PATIENCE_MS });
      return page;
    },
    async waitForRestart() {
      await rm(portFile, { force: true });
      return findFirstPage(await connectToBrowser(profileFolder));
    },
    end,
    async stop() {
      await end();
      await rm(home, { recursive: true, force: true, maxRetries: 3 });
    },
  };
}

/** Returns the browser's first page. Right after the start of the browser, it may not exist yet. */
export function findFirstPage(browser: Browser): Promise<Page> {
  return waitFor('page', () => browser.contexts()[0].pages()[0]);
}

/**
 * Closes the window of a restarted application, and waits until that application has ended. If a test started
 * the next one earlier, the ending one would start it a second time, as a process that the test can't end.
 */
export async function closeRestarted({ userDataPath }: Application, page: Page): Promise<void> {
  // The application deletes this socket at its end.
  const socket = path.join(userDataPath, 'instance');
  await page.close({ runBeforeUnload: true });
  await waitFor('end of the application', () => !existsSync(socket));
}

export function runProgram(home: string, options: ApplicationOptions) {
  const { root = getAppRootPath(), config, env, args = [], output } = options;
  const program = path.join(root, 'dist/node/main_node.mjs');
  return spawn(process.execPath, ['--enable-source-maps', program, ...args], {
    stdio: ['ignore', output ? openSync(output, 'w') : 'ignore', 'inherit'],
    env: {
      ...process.env,
      XDG_CONFIG_HOME: home,
      LANGUAGE: 'en',
      NODE_ENV: 'development',
      NODE_APP_INSTANCE: 'test-integration',
      NODE_CONFIG: JSON.stringify(config ?? NO_NETWORK),
      ...env,
    },
  });
}

/** Waits until the browser with this profile is running, and connects a testing tool to it. */
export async function connectToBrowser(profileFolder: string): Promise<Browser> {
  const port = await waitFor('window', async () => {
    // The browser writes the port a moment after creating the file.
    const content = await readFile(path.join(profileFolder, PORT_FILE), 'utf8').catch(() => '');
    return /^(\d+)\n/.exec(content)?.[1];
  });
  return chromium.connectOverCDP(`http://127.0.0.1:${port}`);
}

async function waitFor<Result>(
  what: string,
  find: () => Result | undefined | Promise<Result | undefined>,
): Promise<Result> {
  for (const giveUpAt = Date.now() + PATIENCE_MS; Date.now() < giveUpAt; ) {
    const found = await find();
    if (found) return found;
    await new Promise(resolve => setTimeout(resolve, 20));
  }
  throw new Error(`There is no ${what} after ${PATIENCE_MS / 1000} s`);
}
