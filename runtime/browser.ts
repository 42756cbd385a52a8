import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import { BrowserError } from './browser_error';
import { listStartFlags, listWindowFlags } from './browser_flags';
import { Connection, type Session } from './connection';
import { prepareProfile, unlockProfile } from './profile';
import { type PageTarget, Targets } from './targets';
import type { BrowserFailure } from './types';
import { watchAnswers } from './watch_answers';
import type { WindowStart } from './window_start';

const OLDEST_VERSION = 140;
const START_WITHIN_MS = 30_000;
const END_WITHIN_MS = 3000;

export type BrowserOptions = {
  program: string;
  profileFolder: string;
  appName: string;
  hungAfterMs: number;
  hasDebuggingPort: boolean;
};

/** The one browser process with all windows. It starts with its first window. */
export class Browser extends EventEmitter<{ gone: [BrowserFailure | undefined] }> {
  readonly session: Session;
  readonly ended: Promise<void>;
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
    this.ended = new Promise(resolve => {
      // Its helper processes end with it, unless they hang as well.
      child.once('exit', () => this.kill());
      child.once('close', () => void this.finish().then(resolve));
      child.once('error', () => resolve());
    });
  }

  static async start(
    options: BrowserOptions,
    firstWindow: WindowStart,
  ): Promise<{ browser: Browser; firstPage: PageTarget }> {
    await prepareProfile(options.profileFolder);
    // A process group of its own: Ctrl+C in a terminal is the application's to handle.
    const child = spawn(options.program, [...listStartFlags(options), ...firstWindow.flags], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      detached: true,
      // Where it would keep crash reports, with parts of a page's memory, if it could. No flag stops them.
      env: { ...process.env, CHROME_CONFIG_HOME: '/dev/null' },
    });
    const readComplaint = keepLastOutput(child.stderr as Readable);
    const browser = new Browser(child, options);
    try {
      await browser.checkVersion();
      const firstPage = browser.targets.expect(firstWindow.mark);
      await browser.targets.watch();
      browser.watch();
      return { browser, firstPage: await firstPage };
    } catch (error) {
      browser.kill();
      await browser.ended;
      if (error instanceof BrowserError) throw error;
      throw new BrowserError('BROWSER_FAILED', `The browser did not start.\n${readComplaint()}`);
    }
  }

  /** The running browser takes over whatever a second start of it asks for. */
  openWindow({ flags, mark }: WindowStart): Promise<PageTarget> {
    const page = this.targets.expect(mark);
    const child = spawn(this.options.program, [...listWindowFlags(this.options), ...flags], {
      stdio: 'ignore',
    });
    child.on('error', error => console.error('A window could not be opened:', error));
    return page;
  }

  /** Runs code as an extension, which may change settings that are out of reach otherwise. */
  async runInExtension(
    { folder, script }: { folder: string; script: string },
    expression: string,
  ): Promise<void> {
    const [{ session }] = await Promise.all([
      this.targets.expect(script),
      this.session.send('Extensions.loadUnpacked', { path: folder, enableInIncognito: true }),
    ]);
    // What an extension may use is there only with its script's own context.
    const isReady = new Promise(resolve => {
      session.once('Runtime.executionContextCreated', resolve);
    });
    await session.send('Runtime.enable');
    await isReady;
    const { exceptionDetails } = await session.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
    });
    // Once nobody watches it, the browser ends its process.
    this.session.sendIfOpen('Target.detachFromTarget', { sessionId: session.id });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  }

  async end(): Promise<void> {
    this.isEnding = true;
    this.session.sendIfOpen('Browser.close');
    const timer = setTimeout(() => this.kill(), END_WITHIN_MS);
    await this.ended;
    clearTimeout(timer);
  }

  private kill(): void {
    try {
      process.kill(-(this.child.pid as number), 'SIGKILL');
    } catch {
      // It never started or has ended already.
    }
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
        this.kill();
      },
    );
    void this.ended.then(stop);
  }

  private async finish(): Promise<void> {
    await unlockProfile(this.options.profileFolder);
    if (this.isHung) this.emit('gone', 'hung');
    else this.emit('gone', this.isEnding ? undefined : 'ended');
  }
}

/** What the browser said last explains a failed start, such as a missing screen. */
function keepLastOutput(output: Readable): () => string {
  let last = '';
  output.on('data', data => {
    last = (last + data).slice(-500);
  });
  return () => last.trim();
}

function withTimeLimit<Result>(promise: Promise<Result>, limitMs: number): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('No answer in time')), limitMs);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
