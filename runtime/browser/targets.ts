import type { Protocol } from 'devtools-protocol';
import { BrowserError } from './browser_error';
import { type Connection, ConnectionClosedError, type Session } from './connection';
import type { WindowStart } from './window_start';

const OPEN_WITHIN_MS = 30_000;

type TargetInfo = Protocol.Target.TargetInfo;
type Expected = {
  isMeant: (target: TargetInfo) => boolean;
  /** Called before the new page runs its first script. */
  prepare?: (session: Session) => void;
  take: (page: PageTarget) => void;
  fail: (error: Error) => void;
};

export type PageTarget = { session: Session; targetId: string; browser: Session };

/** Receives the windows that we have requested from the browser, and closes all others. */
export class Targets {
  private readonly expected = new Set<Expected>();

  constructor(private readonly connection: Connection) {
    connection.browser.on('Target.attachedToTarget', event => this.receive(event));
  }

  /**
   * Connects to each window that the browser opens from now on. Call `expectWindow` first, because windows
   * that nobody expects are closed.
   */
  watch(): Promise<void> {
    return this.connection.browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
    });
  }

  expectWindow({ mark, prepare }: WindowStart): Promise<PageTarget> {
    return this.expect(({ type, url }) => type === 'page' && url.includes(mark), prepare);
  }

  /**
   * Waits for the extension's script. Checks the URL's scheme as well, because a page's worker may have a
   * script of the same name.
   */
  expectExtension(script: string): Promise<PageTarget> {
    return this.expect(
      ({ url }) => url.startsWith('chrome-extension://') && url.endsWith(`/${script}`),
    );
  }

  private expect(isMeant: Expected['isMeant'], prepare?: Expected['prepare']): Promise<PageTarget> {
    return new Promise((resolve, reject) => {
      const fail = (error: Error) => {
        this.expected.delete(expected);
        reject(error);
      };
      const expected = { isMeant, prepare, take: resolve, fail };
      this.expected.add(expected);
      const tooLate = new BrowserError('BROWSER_FAILED', 'The browser did not open a window.');
      setTimeout(() => fail(tooLate), OPEN_WITHIN_MS).unref();
      void this.connection.browser.closed.then(() =>
        fail(new ConnectionClosedError('The browser is gone')),
      );
    });
  }

  /** Lets a new page or worker run. The browser pauses each one until we have prepared it. */
  private resume(sessionId: string, prepare?: Expected['prepare']): Session {
    const session = this.connection.openSession(sessionId);
    prepare?.(session);
    session.sendIfOpen('Runtime.runIfWaitingForDebugger');
    return session;
  }

  private receive({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const { type, targetId, url } = targetInfo;
    const expected = [...this.expected].find(({ isMeant }) => isMeant(targetInfo));
    if (expected) {
      this.expected.delete(expected);
      expected.take({
        session: this.resume(sessionId, expected.prepare),
        targetId,
        browser: this.connection.browser,
      });
    } else if (type === 'page') {
      // If the page of a new window crashes at once, it has lost its address, so `isMeant` doesn't recognise it.
      if (!url) this.failWindows();
      this.connection.browser.sendIfOpen('Target.closeTarget', { targetId });
    } else this.resume(sessionId);
  }

  private failWindows(): void {
    const error = new BrowserError('BROWSER_FAILED', 'The window did not open: its page crashed.');
    for (const { prepare, fail } of this.expected) if (prepare) fail(error);
  }
}
