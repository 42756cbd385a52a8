import { EventEmitter } from 'node:events';
import type { PageTarget } from '../browser/targets';
import type { Answer, Arguments, Contract, MayWait, Name } from '../channel/contract';
import type { OwnContract, PageSetup, PageTextContext } from '../channel/own_contract';
import type { DialogAnswer } from '../dialogs/dialog_look';
import type { Bounds, PageFailure, TextContext, WindowState } from '../types';
import { DeveloperTools } from './developer_tools';
import { findRoom, listDisplays, type Size } from './displays';
import { watchLinks } from './links';
import type { Menu, MenuItem } from './menu';
import { PageHost, type PageHostOptions } from './page_host';
import { findMisspellings, suggestWords } from './spell_checker';
import { WindowFrame } from './window_frame';
import { WindowMenus } from './window_menus';
import { runRole } from './window_roles';
import type { Zoom } from './zoom';

export type WindowOptions<C extends Contract> = {
  /** The path and query of the page, such as "/about.html". */
  page: string;
  /** The window's title until the page sets another one. */
  title: string;
  /** A CSS colour that the window shows until its page has loaded. */
  backgroundColor?: string;
  bounds?: Partial<Bounds>;
  /** If the user makes the window smaller, it gets this size again, as far as the screen has room for it. */
  minimumSize?: Size;
  /**
   * Called before the page loads, for example to set the menu bar, which is then there from the beginning. Its
   * errors are ignored.
   */
  prepare?: (window: AppWindow<C>) => MayWait<void>;
  /** Returns the data that the page has before its first script runs. Called on each load. */
  startRecord: () => MayWait<C['startRecord']>;
  /** Called when the user closes the window. The window stays open if this returns false. */
  canClose?: (window: AppWindow<C>) => MayWait<boolean>;
};

type WindowEvents = {
  focus: [];
  blur: [];
  /** The size has changed. There is no event for a move, so call `getBounds` for the current position. */
  resized: [Bounds];
  /** The page has loaded, also after it has reloaded itself. */
  loaded: [];
  /** The page has crashed or hangs. Call `reload()` to load it again. */
  pageGone: [PageFailure];
  /** The page tried to open a URL of another site, which was prevented. */
  linkRefused: [url: string];
  /** The user has requested a context menu, and the page has not shown its own. */
  contextMenu: [TextContext];
  closed: [];
};

export class AppWindow<C extends Contract = Contract> extends EventEmitter<WindowEvents> {
  isFocused = false;
  private readonly page: PageHost;
  private readonly frame: WindowFrame;
  private readonly menus: WindowMenus;
  private isOnline: boolean | undefined;
  spellCheckerLanguages: string[] = [];
  private developerTools: DeveloperTools | undefined;

  constructor(
    private readonly target: PageTarget,
    private readonly options: WindowOptions<C>,
    private readonly hostOptions: Omit<PageHostOptions, 'getStartRecord'> & { zoom: Zoom },
  ) {
    super();
    const { session } = target;
    this.frame = new WindowFrame(session);
    this.page = new PageHost(target, {
      ...hostOptions,
      getStartRecord: async () => [this.describeSetup(), await options.startRecord()],
    });
    this.page.on('loaded', () => this.emit('loaded'));
    this.page.on('gone', failure => this.emit('pageGone', failure));
    watchLinks(session, { origin: hostOptions.origin, frameId: target.targetId }, url =>
      this.emit('linkRefused', url),
    );
    this.menus = new WindowMenus({
      runRole: role =>
        void runRole(role, this as unknown as AppWindow, session).catch(error =>
          console.error(`The menu item for "${role}" failed:`, error),
        ),
      showBar: bar => this.notifyOwn('runtime:menu-bar', bar),
      popUp: (items, at) => this.callOwn('runtime:pop-up-menu', items, at),
    });
    session.on('Page.javascriptDialogOpening', ({ type }) => this.answerDialog(type));
    void session.closed.then(() => this.emit('closed'));
  }

  call<N extends Name<C['mainCalls']>>(
    name: N,
    ...args: Arguments<C['mainCalls'][N]>
  ): Promise<Answer<C['mainCalls'][N]>> {
    return this.page.channel.call(name, args) as Promise<Answer<C['mainCalls'][N]>>;
  }

  notify<N extends Name<C['mainNotices']>>(name: N, ...args: Arguments<C['mainNotices'][N]>): void {
    this.page.channel.notify(name, args);
  }

  /** Aborts when the current page is closed, reloaded or crashes. */
  get loadSignal(): AbortSignal {
    return this.page.channel.loadSignal;
  }

  /** Loads another page. Resolves when its scripts have loaded as well. */
  async load(page: string): Promise<void> {
    await this.page.load(new URL(page, this.hostOptions.origin).href);
    this.options.page = page;
  }

  reload(): Promise<void> {
    return this.load(this.options.page);
  }

  getBounds(): Promise<Bounds> {
    return this.frame.getBounds();
  }

  setBounds(bounds: Partial<Bounds>): Promise<void> {
    return this.frame.setBounds(bounds);
  }

  getState(): Promise<WindowState> {
    return this.frame.getState();
  }

  setState(state: WindowState): Promise<void> {
    return this.frame.setState(state);
  }

  /** Restores the window if it was minimised, and brings it to the front. */
  async show(): Promise<void> {
    if ((await this.getState()) === 'minimized') await this.setState('normal');
    await this.target.session.send('Page.bringToFront');
  }

  /** Minimises the window, since the browser cannot hide windows. */
  async hide(): Promise<void> {
    // The browser refuses to minimise a window in full screen.
    if ((await this.getState()) === 'fullscreen') await this.setState('normal');
    await this.setState('minimized');
  }

  /** The zoom, which is the same for all windows. */
  get zoom(): Zoom {
    return this.hostOptions.zoom;
  }

  /** Sets the page's `navigator.onLine` and sends it the event "online" or "offline". */
  setOnline(isOnline: boolean): void {
    this.isOnline = isOnline;
    this.notifyOwn('runtime:online', isOnline);
  }

  /** Sets the menu bar, also for later pages of the window. Its shortcuts also work while it is hidden. */
  setMenuBar(menus: Menu[]): void {
    this.menus.setBar(menus);
  }

  /** If true, the menu bar is hidden until the user presses Alt. */
  setMenuBarAutoHide(isAutoHiding: boolean): void {
    this.menus.setBarAutoHide(isAutoHiding);
  }

  /** Shows a context menu. Resolves when it has closed. */
  popUpMenu(items: MenuItem[], at: { x: number; y: number }): Promise<void> {
    return this.menus.popUp(items, at);
  }

  get isPageThere(): boolean {
    return this.page.channel.hasPage;
  }

  showDialog(html: string): Promise<DialogAnswer> {
    return this.callOwn('runtime:show-dialog', html);
  }

  /** Copies text to the clipboard. Without a window, use `writeClipboardText`. */
  copyText(text: string): Promise<void> {
    return this.callOwn('runtime:copy-text', text);
  }

  async toggleDeveloperTools(): Promise<void> {
    this.developerTools ??= new DeveloperTools(this.target);
    await this.developerTools.toggle();
  }

  runMenuCommand(command: number): void {
    this.menus.runBarCommand(command);
  }

  /** Closes the window, unless `canClose` returns false. */
  async close(): Promise<void> {
    if (await this.askWhetherToClose()) await this.destroy();
  }

  /** Closes the window without asking. */
  async destroy(): Promise<void> {
    const { session, targetId } = this.target;
    session.sendIfOpen('Target.closeTarget', { targetId });
    await session.closed;
  }

  /** Calls one of the runtime's own functions in the page. */
  private callOwn<N extends Name<OwnContract['mainCalls']>>(
    name: N,
    ...args: Arguments<OwnContract['mainCalls'][N]>
  ): Promise<Answer<OwnContract['mainCalls'][N]>> {
    return this.page.channel.call(name, args) as Promise<Answer<OwnContract['mainCalls'][N]>>;
  }

  /** Sends one of the runtime's own notices to the page. */
  notifyOwn<N extends Name<OwnContract['mainNotices']>>(
    name: N,
    ...args: Arguments<OwnContract['mainNotices'][N]>
  ): void {
    this.page.channel.notify(name, args);
  }

  /** Sets the languages for spell checking (see `listSpellCheckerLanguages`). An empty list turns it off. */
  setSpellChecker(languages: string[]): void {
    this.spellCheckerLanguages = languages;
    this.notifyOwn('runtime:spell-check', languages.length > 0);
  }

  /** Replaces the word at which the last context menu was opened. */
  replaceMisspelling(word: string): void {
    this.notifyOwn('runtime:replace-word', word);
  }

  async takeContextMenu({ word, ...context }: PageTextContext): Promise<void> {
    const languages = this.spellCheckerLanguages;
    const [misspelledWord = ''] = word ? await findMisspellings([word], languages) : [];
    const suggestions = misspelledWord ? await suggestWords(misspelledWord, languages) : [];
    this.emit('contextMenu', { ...context, misspelledWord, suggestions });
  }

  setFocused(isFocused: boolean): void {
    if (isFocused === this.isFocused) return;
    this.isFocused = isFocused;
    this.emit(isFocused ? 'focus' : 'blur');
  }

  async takeNewSize(): Promise<void> {
    const bounds = await this.getBounds();
    const { width, height } = await this.findSmallestSize(bounds);
    if (bounds.width >= width && bounds.height >= height) {
      this.emit('resized', bounds);
      return;
    }
    await this.setBounds({
      width: Math.max(bounds.width, width),
      height: Math.max(bounds.height, height),
    });
  }

  private async findSmallestSize(bounds: Bounds): Promise<Size> {
    const { minimumSize } = this.options;
    // The desktop decides on the size of a maximised window.
    if (!minimumSize || (await this.getState()) !== 'normal') return { width: 0, height: 0 };
    const room = findRoom(bounds, await listDisplays(this.target.browser));
    return {
      width: Math.min(minimumSize.width, room.width),
      height: Math.min(minimumSize.height, room.height),
    };
  }

  /** Calls `canClose`. If it fails, say because the page has crashed, the window may close. */
  private async askWhetherToClose(): Promise<boolean> {
    try {
      return (await this.options.canClose?.(this)) ?? true;
    } catch (error) {
      console.error('The window closes, because `canClose` failed:', error);
      return true;
    }
  }

  private describeSetup(): PageSetup {
    const { isOnline, menus } = this;
    const isSpellChecked = this.spellCheckerLanguages.length > 0;
    return {
      isOnline,
      menuBar: menus.bar,
      isSpellChecked,
      asksBeforeClosing: this.options.canClose !== undefined,
    };
  }

  /** Closes dialogs of the browser at once, since the page is blocked while one is open. */
  private answerDialog(type: string): void {
    const isCloseWish = type === 'beforeunload' && !this.page.isLeaving;
    const accept = type === 'beforeunload' && this.page.isLeaving;
    this.target.session.sendIfOpen('Page.handleJavaScriptDialog', { accept });
    if (isCloseWish) void this.close();
  }
}
