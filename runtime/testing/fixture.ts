import { randomUUID } from 'node:crypto';
/** Starts the runtime with a small page of its own, for tests and measurements. */
import { readFile, readlink, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { build, type Rollup } from 'vite';
import type { PageTarget } from '../browser/targets';
import { type Runtime, startRuntime } from '../runtime';
import type { PageAnswer, RuntimeOptions } from '../types';
import type { AppWindow, WindowOptions } from '../window/window';

export type FixtureContract = {
  pageCalls: Record<string, (...args: never[]) => unknown>;
  pageNotices: Record<string, (...args: never[]) => void>;
  mainCalls: {
    /**
     * Runs code in the page. The code can use `args` and `page`, an object with the runtime's functions for
     * pages.
     */
    run: (code: string, ...args: unknown[]) => unknown;
    echo: (value: unknown) => unknown;
    countBytes: (bytes: Uint8Array) => number;
  };
  mainNotices: Record<string, (...args: unknown[]) => void>;
  startRecord: unknown;
};

export type Fixture = {
  runtime: Runtime<FixtureContract>;
  profileFolder: string;
  openWindow(options?: Partial<WindowOptions<FixtureContract>>): Promise<FixtureWindow>;
  /** Ends the browser and removes its folder. */
  stop(): Promise<void>;
};
export type FixtureWindow = AppWindow<FixtureContract>;

type FixtureOptions = Partial<RuntimeOptions> & {
  /** More files for the page, by path. */
  files?: Record<string, PageAnswer>;
};

const ISOLATED = {
  'cross-origin-opener-policy': 'same-origin',
  'cross-origin-embedder-policy': 'require-corp',
};

export async function startFixture({
  files = {},
  ...options
}: FixtureOptions = {}): Promise<Fixture> {
  const script = await bundlePage();
  const html =
    '<!doctype html><title>Fixture</title><body>Ready<script type="module" src="/page.js"></script>';
  const allFiles: Record<string, PageAnswer> = {
    '/': { headers: { ...ISOLATED, 'content-type': 'text/html' }, body: html },
    '/page.js': { headers: { 'content-type': 'text/javascript' }, body: script },
    ...files,
  };
  const profileFolder = path.join(tmpdir(), `runtime-${randomUUID()}`);
  const runtime = startRuntime<FixtureContract>({
    profileFolder,
    appName: 'fixture',
    host: 'fixture.example',
    answerPage: ({ url }) => allFiles[url.pathname],
    ...options,
  });
  return {
    runtime,
    profileFolder,
    openWindow: windowOptions =>
      runtime.openWindow({
        page: '/',
        title: 'Fixture',
        startRecord: () => ({ greeting: 'hello' }),
        ...windowOptions,
      }),
    async stop() {
      await runtime.quit();
      await rm(profileFolder, { recursive: true, force: true });
    },
  };
}

/** Returns the browser's process id, which is part of its lock file. */
export async function findBrowserProcess(profileFolder: string): Promise<number> {
  const owner = await readlink(path.join(profileFolder, 'SingletonLock'));
  return Number(owner.split('-').at(-1));
}

export async function killPages(profileFolder: string): Promise<void> {
  // Some helper processes of the browser end after a moment, so their files may be gone.
  const read = (file: string) => readFile(`/proc/${file}`, 'utf8').catch(() => '');
  const parents = [await findBrowserProcess(profileFolder)];
  for (const parent of parents) {
    const children = await read(`${parent}/task/${parent}/children`);
    for (const child of children.split(' ').filter(Boolean).map(Number)) {
      const command = await read(`${child}/cmdline`);
      if (command.includes('--type=renderer')) kill(child);
      else parents.push(child);
    }
  }
}

function kill(processId: number): void {
  try {
    process.kill(processId, 'SIGKILL');
  } catch {
    // It has just ended by itself.
  }
}

/** Crashes the page's process with a browser command, since the sandboxed process ignores signals. */
export function crashPage(window: FixtureWindow): void {
  getSession(window).sendIfOpen('Page.crash');
}

export function closeAsUser(window: FixtureWindow): void {
  getSession(window).sendIfOpen('Page.close');
}

function getSession(window: FixtureWindow): PageTarget['session'] {
  return (window as unknown as { target: PageTarget }).target.session;
}

let bundled: Promise<string> | undefined;

function bundlePage(): Promise<string> {
  bundled ??= build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: {
        entry: path.resolve('runtime/testing/fixture_page.ts'),
        formats: ['es'],
      },
    },
  }).then(results => (results as Rollup.RollupOutput[])[0].output[0].code);
  return bundled;
}
