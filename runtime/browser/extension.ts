/** A small browser extension, for settings that the debugging protocol cannot change. */
import { createHash } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Session } from './connection';
import type { PageTarget } from './targets';

/** How long the extension's process stays open for further calls, for example while the user zooms. */
const IDLE_MS = 10_000;
/** The pause between two checks whether the extension is ready, and the number of checks. */
const PAUSE_MS = 10;
const MOST_TRIES = 3000;
const SCRIPT = 'extension.js';
/** The browser derives the extension's id from this key. Any bytes work. */
const KEY = Buffer.from('runtime');
const MANIFEST = {
  manifest_version: 3,
  name: 'Runtime',
  version: '1',
  key: KEY.toString('base64'),
  permissions: ['contentSettings', 'settingsPrivate'],
  background: { service_worker: SCRIPT },
};

export const EXTENSION_ID = createHash('sha256')
  .update(KEY)
  .digest('hex')
  .slice(0, 32)
  .replace(/./g, digit => 'abcdefghijklmnop'[Number.parseInt(digit, 16)]);

type Load = (extension: { folder: string; script: string }) => Promise<PageTarget>;

export class Extension {
  private readonly folder: string;
  private target: PageTarget | undefined;
  private lastRun: Promise<unknown> = Promise.resolve();
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** `load` installs the extension and resolves to its running script. */
  constructor(
    profileFolder: string,
    private readonly load: Load,
  ) {
    this.folder = path.join(profileFolder, 'extension');
  }

  /** Runs the code and resolves to its result. Calls run one after the other. */
  run(code: string): Promise<unknown> {
    const run = this.lastRun.then(async () => {
      clearTimeout(this.timer);
      this.target ??= await this.start();
      this.timer = setTimeout(() => this.leave(), IDLE_MS).unref();
      return evaluate(this.target.session, code);
    });
    this.lastRun = run.catch(() => {});
    return run;
  }

  private async start(): Promise<PageTarget> {
    await mkdir(this.folder, { recursive: true });
    await writeFile(path.join(this.folder, 'manifest.json'), JSON.stringify(MANIFEST));
    await writeFile(path.join(this.folder, SCRIPT), '');
    const target = await this.load({ folder: this.folder, script: SCRIPT });
    const { session } = target;
    // Code can only run in the extension once its script has an execution context. Wait for that.
    const isReady = new Promise(resolve => {
      session.once('Runtime.executionContextCreated', resolve);
    });
    await session.send('Runtime.enable');
    await isReady;
    // Wait for `chrome.contentSettings`. On a busy machine, it appears a little after the script has started.
    // Pause here and not in the extension, where even `setTimeout` may be missing until then.
    for (let tries = 0; tries < MOST_TRIES; tries++) {
      if (await evaluate(session, 'return Boolean(globalThis.chrome?.contentSettings);')) break;
      await sleep(PAUSE_MS);
    }
    return target;
  }

  /** Disconnects from the extension, so that the browser can end the extension's process. */
  private leave(): void {
    const { browser, session } = this.target ?? {};
    browser?.sendIfOpen('Target.detachFromTarget', { sessionId: session?.id });
    this.target = undefined;
  }
}

async function evaluate(session: Session, code: string): Promise<unknown> {
  const { exceptionDetails, result } = await session.send('Runtime.evaluate', {
    expression: `(async () => { ${code} })()`,
    awaitPromise: true,
    returnByValue: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  return result.value;
}
