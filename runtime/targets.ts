/*
 * Hands each window that the browser opens to the caller waiting for it. The caller passes a mark
 * to `expect`, and `receive` looks for that mark in the URL of every target reported after
 * `watch`. A match is taken off the list and resumed, an unclaimed page is closed, and other kinds
 * of targets just run on.
 */
import type { Protocol } from 'devtools-protocol';
import { BrowserError } from './browser_error';
import type { Connection, Session } from './connection';

const OPEN_WITHIN_MS = 30_000;

export type PageTarget = { session: Session; targetId: string; browser: Session };

/** Finds the windows that were asked for among what the browser opens, and closes all others. */
export class Targets {
  /**
   * An entry leaves when its page arrives or its time runs out, so a second page with the same
   * mark is closed.
   */
  private readonly expected = new Map<string, (page: PageTarget) => void>();

  constructor(private readonly connection: Connection) {
    connection.browser.on('Target.attachedToTarget', event => this.receive(event));
  }

  /** Only now: a window that comes before somebody expects it would be closed. */
  watch(): Promise<void> {
    return this.connection.browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
    });
  }

  expect(mark: string): Promise<PageTarget> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        this.expected.delete(mark);
        reject(new BrowserError('BROWSER_FAILED', 'The browser did not open a window.'));
      }, OPEN_WITHIN_MS).unref();
      this.expected.set(mark, page => {
        clearTimeout(timer);
        resolve(page);
      });
    });
  }

  /** Everything new waits for a word from us. */
  private resume(sessionId: string): Session {
    const session = this.connection.openSession(sessionId);
    session.sendIfOpen('Runtime.runIfWaitingForDebugger');
    return session;
  }

  private receive({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const { type, targetId, url } = targetInfo;
    // No mark may contain another. With `a1` and `a12` waiting, a URL with `a12` goes to whichever
    // was registered first.
    const [mark, found] = [...this.expected].find(([key]) => url.includes(key)) ?? [];
    if (mark && found) {
      this.expected.delete(mark);
      found({ session: this.resume(sessionId), targetId, browser: this.connection.browser });
    } else if (type === 'page') {
      this.connection.browser.sendIfOpen('Target.closeTarget', { targetId });
    } else this.resume(sessionId);
  }
}
