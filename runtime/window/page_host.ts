import { EventEmitter } from 'node:events';
import type { Session } from '../browser/connection';
import type { PageTarget } from '../browser/targets';
import { watchAnswers } from '../browser/watch_answers';
import { Channel, codec } from '../channel/channel';
import { PageGoneError } from '../channel/errors';
import type { PeerOptions } from '../channel/peer';
import type { PageFailure, RuntimeOptions } from '../types';
import { servePages } from './pages';

/** How often we check for a crash while a page is loading. */
const CRASH_CHECK_MS = 1000;
/** Simulates a user action, without doing anything in the page. */
const USER_ACTION = { expression: '0', userGesture: true };

export type PageHostOptions = Pick<PeerOptions, 'findHandler' | 'findListeners'> & {
  origin: string;
  answerPage: RuntimeOptions['answerPage'];
  hungAfterMs: number;
  getStartRecord: () => Promise<unknown>;
};

type PageHostEvents = { loaded: []; gone: [PageFailure] };

/** Loads the page of a window, connects its channel, and reports if it crashes or hangs. */
export class PageHost extends EventEmitter<PageHostEvents> {
  readonly channel: Channel;
  private readonly session: Session;
  private isHung = false;
  private loadedId: string | undefined;
  /** True during a navigation, so that `beforeunload` is not mistaken for closing the window. */
  isLeaving = false;
  private hasBegunToLoad = false;
  private lastLoad: Promise<void> = Promise.resolve();
  /** Resolves when the window has carried out the commands that connect it to us. Rejects if it crashes first. */
  private readonly isConnected: Promise<void>;

  constructor(
    { session, targetId }: PageTarget,
    private readonly options: PageHostOptions,
  ) {
    super();
    this.session = session;
    this.channel = new Channel(session, {
      ...options,
      frameId: targetId,
      onLoad: () => this.watch(),
    });
    session.on('Page.lifecycleEvent', ({ name, frameId, loaderId }) => {
      if (name === 'load' && frameId === targetId && this.channel.hasPage)
        void this.finishLoad(loaderId);
    });
    session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      if (frameId !== targetId || /sameDocument/i.test(navigationType)) return;
      this.isLeaving = true;
      this.hasBegunToLoad = false;
    });
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === targetId) this.hasBegunToLoad = true;
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id === targetId) this.isLeaving = false;
    });
    // If a navigation fails, the old page stays, and this event comes without `Page.frameNavigated`. If the
    // new load has not begun yet, ignore the event: it belongs to the previous load.
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === targetId && this.hasBegunToLoad) this.isLeaving = false;
    });
    session.on('Inspector.targetCrashed', () => this.lose());
    void session.closed.then(() => this.channel.endLoad());
    session.sendIfOpen('Page.enable');
    session.sendIfOpen('Inspector.enable');
    this.isConnected = new Promise((resolve, reject) => {
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }).then(resolve, reject);
      // After a crash, the browser may never answer.
      this.once('gone', () => reject(new PageGoneError('The window crashed while it was opening')));
    });
    // `load` waits for this promise and reports its error. If the window closes before `load` is called, the
    // error doesn't matter, but without this line it would be an unhandled rejection.
    this.isConnected.catch(() => {});
    servePages(session, {
      ...options,
      frameId: targetId,
      getStartRecord: async () => codec.encode(await options.getStartRecord()),
    });
  }

  /** Loads a page. Resolves when its scripts have loaded as well. */
  async load(url: string): Promise<void> {
    // Wait for the previous load, because the browser drops one of two simultaneous loads.
    const load = this.lastLoad.then(() => this.navigate(url));
    this.lastLoad = load.catch(() => {});
    await load;
  }

  private async navigate(url: string): Promise<void> {
    // On a slow computer, the page would otherwise start before it can send messages to us, and stay without a
    // connection.
    await this.isConnected;
    // If the page crashes now, the browser may never answer.
    await new Promise<void>((resolve, reject) => {
      const fail = () =>
        reject(new PageGoneError('The page was closed or crashed while it was loading'));
      this.once('gone', fail);
      void this.session.closed.then(fail);
      void this.open(url)
        .then(resolve, reject)
        .finally(() => this.off('gone', fail));
    });
  }

  private async open(url: string): Promise<void> {
    // After a user action, the browser shows the old page until the new one is drawn. Otherwise it shows a grey
    // area in between.
    this.session.sendIfOpen('Runtime.evaluate', USER_ACTION);
    const { errorText, loaderId } = await this.session.send('Page.navigate', { url });
    if (errorText) throw new Error(`The page "${url}" could not be loaded: ${errorText}`);
    if (this.loadedId !== loaderId) await this.waitForLoad();
  }

  /** Resolves when the page has loaded, or when it is gone, which `navigate` notices as well. */
  private waitForLoad(): Promise<void> {
    return new Promise(resolve => {
      // The browser does not always report the crash of a page that has not run its first script yet. It does
      // so when `Inspector` is enabled again.
      const crashCheck = setInterval(() => {
        this.session.sendIfOpen('Inspector.disable');
        this.session.sendIfOpen('Inspector.enable');
      }, CRASH_CHECK_MS);
      const finish = () => {
        clearInterval(crashCheck);
        this.off('loaded', finish);
        this.off('gone', finish);
        resolve();
      };
      this.once('loaded', finish);
      this.once('gone', finish);
      void this.session.closed.then(finish);
    });
  }

  private async finishLoad(loaderId: string): Promise<void> {
    // Simulate a user action. Otherwise the browser doesn't let the page ask before it closes.
    await this.session.send('Runtime.evaluate', USER_ACTION).catch(() => {});
    this.loadedId = loaderId;
    // Clear the history, so that the "back" button of a mouse does nothing.
    this.session.sendIfOpen('Page.resetNavigationHistory');
    this.emit('loaded');
  }

  private watch(): void {
    const stop = watchAnswers(
      () => this.session.send('Runtime.evaluate', { expression: '0' }),
      this.options.hungAfterMs,
      () => this.endHungPage(),
    );
    this.channel.loadSignal.addEventListener('abort', stop);
  }

  /**
   * Ends the process of a page that hangs. Otherwise the browser would wait for the page before it loads
   * another one or closes the window, because the page may want to ask before closing.
   */
  private endHungPage(): void {
    this.isHung = true;
    this.session.sendIfOpen('Page.crash');
  }

  private lose(): void {
    const failure = this.isHung ? 'hung' : 'crashed';
    this.isHung = false;
    this.channel.endLoad();
    this.emit('gone', failure);
  }
}
