import { lookup } from 'node:dns/promises';
import { EventEmitter } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { Browser } from './browser/browser';
import { BrowserError } from './browser/browser_error';
import { findBrowser } from './browser/find_browser';
import { type PermissionDecisions, Permissions } from './browser/permissions';
import type { PageTarget } from './browser/targets';
import { describeWindowStart, type WindowStart } from './browser/window_start';
import type { Contract } from './channel/contract';
import { PageGoneError } from './channel/errors';
import { Handlers, type MainHandlers } from './channel/handlers';
import { HttpClient } from './channel/http';
import { serveHttp } from './channel/http_channel';
import { OWN_PREFIX, type OwnContract } from './channel/own_contract';
import { bridgeRelay } from './channel/relay_bridge';
import { serveNotifications } from './desktop/notification_channel';
import type { BrowserFailure, RuntimeOptions } from './types';
import { type Display, listDisplays } from './window/displays';
import type { WindowOptions } from './window/window';
import { AppWindow } from './window/window';
import { serveWindows } from './window/window_channel';
import { Zoom } from './window/zoom';

const CLOSES_WITHIN_MS = 2000;

type RuntimeEvents = {
  /** The browser has crashed, hung or was ended by somebody else. All windows are closed. */
  browserGone: [BrowserFailure];
};

/**
 * Creates the runtime. Throws a `BrowserError` if no browser is installed. The browser starts with the first
 * window.
 */
export function startRuntime<C extends Contract>(options: RuntimeOptions): Runtime<C> {
  return new Runtime<C>(options, findBrowser(options.browserPath));
}

export class Runtime<C extends Contract> extends EventEmitter<RuntimeEvents> {
  readonly windows = new Set<AppWindow<C>>();
  /** The HTTP client, which pages use as well. */
  readonly http: HttpClient;
  readonly handle: MainHandlers<C, AppWindow<C>>['handle'];
  readonly listen: MainHandlers<C, AppWindow<C>>['listen'];
  private readonly handlers: MainHandlers<C, AppWindow<C>> = new Handlers();
  private readonly ownHandlers: MainHandlers<OwnContract, AppWindow<C>> = new Handlers();
  private browser: Promise<Browser> | undefined;
  private readonly permissions: Permissions;
  private readonly zoom: Zoom;
  private readonly origin: string;

  constructor(
    private readonly options: RuntimeOptions,
    private readonly program: string,
  ) {
    super();
    this.handle = this.handlers.handle.bind(this.handlers);
    this.listen = this.handlers.listen.bind(this.handlers);
    this.origin = `https://${options.host}`;
    this.permissions = new Permissions(this.origin);
    this.zoom = new Zoom(async code => (await this.browser)?.extension.run(code));
    this.http = new HttpClient(options.tlsProfiles);
    serveHttp(this.ownHandlers, this.http);
    serveNotifications(this.ownHandlers, options.appName);
    serveWindows(this.ownHandlers);
    this.ownHandlers.handle('runtime:resolve-host', (_, name) => resolveHost(name));
    this.ownHandlers.handle('runtime:bridge-relay', (_, relay) => bridgeRelay(relay));
  }

  /**
   * Opens a window. Resolves when its page and scripts have loaded. Rejects with a `BrowserError` if that fails,
   * and with another error if the window is closed meanwhile.
   */
  async openWindow(options: WindowOptions<C>): Promise<AppWindow<C>> {
    const look = { ...options, icon: this.options.icon };
    const target = await this.openTarget(describeWindowStart(look));
    const findHandlers = (name: string) =>
      name.startsWith(OWN_PREFIX) ? this.ownHandlers : this.handlers;
    const window: AppWindow<C> = new AppWindow(
      target,
      { ...options },
      {
        origin: this.origin,
        zoom: this.zoom,
        answerPage: this.options.answerPage,
        hungAfterMs: this.hungAfterMs,
        findHandler: name => findHandlers(name).findHandler(name, window),
        findListeners: name => findHandlers(name).findListeners(name, window),
      },
    );
    this.windows.add(window);
    window.once('closed', () => this.windows.delete(window));
    const isPlaced = Promise.allSettled([
      // The browser's flags for position and size only affect its first window.
      options.bounds && window.setBounds(options.bounds),
      options.prepare?.(window),
    ]);
    // Wait until the application has prepared the start record, which may take long. Until then an empty page
    // shows title and icon.
    const isReady = (async () => options.startRecord())().catch(() => {});
    await Promise.race([isReady, target.session.closed]);
    try {
      await Promise.all([isPlaced, window.reload()]);
    } catch (error) {
      // Loading also fails if the user closes the window. So wait a moment to see whether it closes.
      const pause = error instanceof PageGoneError ? 0 : CLOSES_WITHIN_MS;
      const isOpen = await Promise.race([target.session.closed, setTimeout(pause, true)]);
      // Close the window, because the caller only gets the error.
      await window.destroy();
      if (!isOpen) throw error;
      throw new BrowserError(
        'BROWSER_FAILED',
        `The window did not open: ${(error as Error).message}`,
      );
    }
    void this.browser?.then(browser => this.permissions.prepare(browser));
    return window;
  }

  /** Closes all windows without asking, then the browser and the HTTP client. */
  async quit(): Promise<void> {
    // Ignore the error of a browser that failed to start. The caller that opened the window has got it.
    const browser = await this.browser?.catch(() => undefined);
    await browser?.end();
    await this.http.close();
  }

  /**
   * Resolves when no browser is running. By then, `browserGone` has been emitted if the browser has crashed.
   */
  async waitForBrowserEnd(): Promise<void> {
    await (await this.browser?.catch(() => undefined))?.ended;
  }

  /**
   * Sets the permissions of all pages, in open windows and in later ones. Permissions that are not named are
   * denied without asking the user.
   */
  async setPermissions(decisions: PermissionDecisions): Promise<void> {
    await this.permissions.change(decisions, await this.browser);
  }

  /** Returns the displays, the primary one first. Returns an empty list while no browser runs. */
  async getDisplays(): Promise<Display[]> {
    return this.browser ? listDisplays((await this.browser).session) : [];
  }

  private get hungAfterMs(): number {
    return this.options.hungAfterMs ?? 30_000;
  }

  /** Opens an empty window. Starts the browser if it isn't running. */
  private async openTarget(start: WindowStart): Promise<PageTarget> {
    while (this.browser) {
      const page = await (await this.browser).openWindow(start);
      if (page) return page;
    }
    const { profileFolder, appName, hasDebuggingPort = false } = this.options;
    const { program, hungAfterMs } = this;
    const starting = Browser.start(
      { program, profileFolder, appName, hungAfterMs, hasDebuggingPort },
      start,
    );
    this.browser = starting.then(({ browser }) => browser);
    this.browser.then(
      browser => browser.once('gone', failure => this.loseBrowser(failure)),
      () => this.loseBrowser(undefined),
    );
    return (await starting).firstPage;
  }

  private loseBrowser(failure: BrowserFailure | undefined): void {
    this.browser = undefined;
    if (failure) this.emit('browserGone', failure);
  }
}

async function resolveHost(name: string): Promise<string[]> {
  return (await lookup(name, { all: true })).map(({ address }) => address);
}
