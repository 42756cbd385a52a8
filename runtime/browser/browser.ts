import { type ChildProcess, type StdioOptions, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { BrowserFailure } from '../types';
import { BrowserError } from './browser_error';
import { type BrowserOptions, listStartFlags, listWindowFlags } from './browser_flags';
import { Connection, ConnectionClosedError, type Session } from './connection';
import { Extension } from './extension';
import { prepareProfile, unlockProfile } from './profile';
import { type PageTarget, Targets } from './targets';
import { watchAnswers } from './watch_answers';
import type { WindowStart } from './window_start';

const OLDEST_VERSION = 140;
/** Old computers need more than half a minute right after booting. */
const START_WITHIN_MS = 120_000;
const END_WITHIN_MS = 3000;

/** The one browser process with all windows. It starts with its first window. */
export class Browser extends EventEmitter<{ gone: [BrowserFailure | undefined] }> {
  readonly session: Session;
  readonly ended: Promise<void>;
  readonly extension: Extension;
  private readonly targets: Targets;
  private isEnding = false;
  private isHung = false;

  private constructor(
    private readonly child: ChildProcess,
    private readonly options: BrowserOptions,
  ) {
    super();
    const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable);
    this.session = connection.browser;
    this.targets = new Targets(connection);
    this.extension = new Extension(options.profileFolder, async ({ folder, script }) => {
      const [target] = await Promise.all([
        this.targets.expectExtension(script),
        this.session.send('Extensions.loadUnpacked', { path: folder, enableInIncognito: true }),
      ]);
      return target;
    });
    this.ended = new Promise(resolve => {
      // When the browser ends, end its helper processes, too, since they may hang.
      child.once('exit', () => killGroup(child));
      child.once('close', exitCode => void this.finish(exitCode).then(resolve));
      child.once('error', () => resolve());
    });
  }

  /**
   * Starts the browser with its first window. Rejects with a `BrowserError` if that fails, and with a
   * `ConnectionClosedError` if the user closes the window at once.
   */
  static async start(
    options: BrowserOptions,
    firstWindow: WindowStart,
  ): Promise<{ browser: Browser; firstPage: PageTarget }> {
    await prepareProfile(options.profileFolder);
    const child = startProgram(
      options.program,
      [...listStartFlags(options), ...firstWindow.flags],
      ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    );
    const readComplaint = keepLastOutput(child.stderr as Readable);
    const browser = new Browser(child, options);
    let hasStarted = false;
    try {
      await browser.checkVersion();
      hasStarted = true;
      const [firstPage] = await Promise.all([
        browser.targets.expectWindow(firstWindow),
        browser.targets.watch(),
      ]);
      browser.watch();
      return { browser, firstPage };
    } catch (error) {
      // If the connection has closed, the browser is ending on its own. Wait for its exit code.
      const isClosed = error instanceof ConnectionClosedError;
      if (!isClosed) killGroup(child);
      await browser.end();
      if (error instanceof BrowserError) throw error;
      // The user has closed the window before we could use it.
      if (isClosed && hasStarted && child.exitCode === 0) throw error;
      const complaint = readComplaint();
      throw complaint.includes('Missing X server')
        ? new BrowserError('NO_SCREEN', 'There is no screen on which a window could open.')
        : new BrowserError(
            'BROWSER_FAILED',
            `The browser did not start.\n${complaint.slice(-500)}`,
          );
    }
  }

  /**
   * Opens a window by starting the browser's program again, which passes the request on to the running
   * browser. Resolves to undefined if that browser has just ended, because its last window was closed.
   */
  async openWindow(start: WindowStart): Promise<PageTarget | undefined> {
    const flags = [...listWindowFlags(this.options), ...start.flags];
    const child = startProgram(this.options.program, flags, 'ignore');
    // Starting the program fails, for example, while an update of the browser replaces it.
    const failed = new Promise<never>((_, reject) => {
      child.once('error', ({ message }) =>
        reject(new BrowserError('BROWSER_FAILED', `The browser did not open a window: ${message}`)),
      );
    });
    try {
      return await Promise.race([this.targets.expectWindow(start), failed]);
    } catch (error) {
      // If the running browser had just ended, this process has become a browser itself, which we cannot
      // control. End it.
      killGroup(child);
      if (this.isEnding || !(error instanceof ConnectionClosedError)) throw error;
      await this.ended;
      return undefined;
    }
  }

  async end(): Promise<void> {
    this.isEnding = true;
    this.session.sendIfOpen('Browser.close');
    const timer = setTimeout(() => killGroup(this.child), END_WITHIN_MS);
    await this.ended;
    clearTimeout(timer);
  }

  private async checkVersion(): Promise<void> {
    const { product } = await withTimeLimit(
      this.session.send('Browser.getVersion'),
      START_WITHIN_MS,
    );
    const version = Number(/\/(\d+)/.exec(product)?.[1]);
    if (version >= OLDEST_VERSION) return;
    throw new BrowserError(
      'BROWSER_TOO_OLD',
      `The browser at "${this.options.program}" is ${product}. Version ${OLDEST_VERSION} or later is needed: "sudo apt update && sudo apt install chromium" brings the newest one.`,
    );
  }

  private watch(): void {
    const stop = watchAnswers(
      () => this.session.send('Browser.getVersion'),
      this.options.hungAfterMs,
      () => {
        this.isHung = true;
        killGroup(this.child);
      },
    );
    void this.ended.then(stop);
  }

  private async finish(exitCode: number | null): Promise<void> {
    await unlockProfile(this.options.profileFolder);
    const hasFailed = exitCode !== 0 && !this.isEnding;
    this.emit('gone', this.isHung ? 'hung' : hasFailed ? 'ended' : undefined);
  }
}

function startProgram(program: string, flags: string[], stdio: StdioOptions): ChildProcess {
  return spawn(program, flags, {
    stdio,
    // Gives the browser its own process group, so that Ctrl+C in a terminal does not end it. The application
    // handles Ctrl+C.
    detached: true,
    env: {
      ...process.env,
      // Prevents crash reports, which contain parts of a page's memory. The browser would write them into this
      // folder, and no flag turns them off.
      CHROME_CONFIG_HOME: '/dev/null',
      // A new window has the background colour of this theme until its first page is drawn.
      GTK_THEME: 'Adwaita:dark',
    },
  });
}

/** Kills the process and all its helper processes. */
function killGroup({ pid }: ChildProcess): void {
  try {
    if (pid) process.kill(-pid, 'SIGKILL');
  } catch {
    // The process has ended already.
  }
}

/**
 * Stores the browser's last output, which explains a failed start (say, a missing screen). Returns a function
 * that returns this output.
 */
function keepLastOutput(output: Readable): () => string {
  let last = '';
  output.on('data', data => {
    last = (last + data).slice(-5000);
  });
  return () => last.trim();
}

function withTimeLimit<Result>(promise: Promise<Result>, limitMs: number): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(
      () => reject(new Error('The browser did not answer in time')),
      limitMs,
    );
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
