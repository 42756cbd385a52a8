import { EventEmitter } from 'node:events';
import type { PageTarget } from '../browser/targets';
import type { Answer, Arguments, Contract, MayWait, Name } from '../channel/contract';
import type { OwnContract, PageSetup, PageTextContext } from '../channel/own_contract';
import type { DialogAnswer } from '../dialogs/dialog_look';
import type { Bounds, PageFailure, TextContext, WindowState } from '../types';
import { DeveloperTools } from './developer_tools';
import { watchLinks } from './links';
import type { Menu, MenuItem } from './menu';
import { PageHost, type PageHostOptions } from './page_host';
import { findMisspellings, suggestWords } from './spell_checker';
import { WindowFrame } from './window_frame';
import { WindowMenus } from './window_menus';
import { runRole } from './window_roles';
import type { Zoom } from './zoom';

export type WindowOptions<C extends Contract> = {
  /** Path of the page on the runtime's host, with query if any: "/about.html". */
  page: string;
  /** Shown until the page has a title of its own. */
  title: string;
  /** A CSS colour, shown from the first moment on. */
  backgroundColor?: string;
  bounds?: Partial<Bounds>;
  /** A window that is made smaller is set back to this. */
  minimumSize?: { width: number; height: number };
  /** Asked anew for each load of the page. */
  startRecord: () => MayWait<C['startRecord']>;
  /** Asked when somebody closes the window. It stays open unless the answer is true. */
  canClose?: (window: AppWindow<C>) => MayWait<boolean>;
};

type WindowEvents = {
  focus: [];
  blur: [];
  /** After the size changed. Moves alone are not reported: ask `getBounds` when it matters. */
  resized: [Bounds];
  /** Also when the page loaded itself anew. */
  loaded: [];
  /** The application decides: `reload()` brings the page back. */
  pageGone: [PageFailure];
  /** The page wanted to leave for another address, or to open it: neither happens by itself. */
  linkRefused: [url: string];
  /** Somebody wants a menu for what lies at this place. The page did not show one of its own. */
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

  /** Aborted when the page that is there now is closed, crashes or is loaded anew. */
  get loadSignal(): AbortSignal {
    return this.page.channel.loadSignal;
  }

  /** Resolves when the page and its scripts are there. */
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

  /** Brings the window back and to the front. */
  async show(): Promise<void> {
    if ((await this.getState()) === 'minimized') await this.setState('normal');
    await this.target.session.send('Page.bringToFront');
  }

  /** A window without a page on the screen cannot be had here, so this minimises. */
  hide(): Promise<void> {
    return this.setState('minimized');
  }

  setTitle(title: string): void {
    this.notifyOwn('runtime:title', title);
  }

  /** Of all windows. */
  get zoom(): Zoom {
    return this.hostOptions.zoom;
  }

  /** What the page's `navigator.onLine` says, and whether it hears "online" or "offline". */
  setOnline(isOnline: boolean): void {
    this.isOnline = isOnline;
    this.notifyOwn('runtime:online', isOnline);
  }

  /** It lasts when the page is loaded anew, and its keys work whether the bar shows or not. */
  setMenuBar(menus: Menu[]): void {
    this.menus.setBar(menus);
  }

  /** Hidden until somebody presses Alt. */
  setMenuBarAutoHide(isAutoHiding: boolean): void {
    this.menus.setBarAutoHide(isAutoHiding);
  }

  /** Resolves when the menu has closed. */
  popUpMenu(items: MenuItem[], at: { x: number; y: number }): Promise<void> {
    return this.menus.popUp(items, at);
  }

  get isPageThere(): boolean {
    return this.page.channel.hasPage;
  }

  showDialog(html: string): Promise<DialogAnswer> {
    return this.callOwn('runtime:show-dialog', html);
  }

  async toggleDeveloperTools(): Promise<void> {
    this.developerTools ??= new DeveloperTools(this.target);
    await this.developerTools.toggle();
  }

  runMenuCommand(command: number): void {
    this.menus.runBarCommand(command);
  }

  /** As if somebody closed it: the application may refuse. */
  async close(): Promise<void> {
    if (await this.askWhetherToClose()) await this.destroy();
  }

  /** Closes the window without asking. */
  async destroy(): Promise<void> {
    const { session, targetId } = this.target;
    session.sendIfOpen('Target.closeTarget', { targetId });
    await session.closed;
  }

  /** For the runtime's own calls. */
  private callOwn<N extends Name<OwnContract['mainCalls']>>(
    name: N,
    ...args: Arguments<OwnContract['mainCalls'][N]>
  ): Promise<Answer<OwnContract['mainCalls'][N]>> {
    return this.page.channel.call(name, args) as Promise<Answer<OwnContract['mainCalls'][N]>>;
  }

  /** For the runtime's own notices. */
  notifyOwn<N extends Name<OwnContract['mainNotices']>>(
    name: N,
    ...args: Arguments<OwnContract['mainNotices'][N]>
  ): void {
    this.page.channel.notify(name, args);
  }

  /** In these languages, see `listSpellCheckerLanguages`. None turns it off. */
  setSpellChecker(languages: string[]): void {
    this.spellCheckerLanguages = languages;
    this.notifyOwn('runtime:spell-check', languages.length > 0);
  }

  /** Puts it in place of the word that the last context menu was for. */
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
    const { width = 0, height = 0 } = this.options.minimumSize ?? {};
    if (bounds.width >= width && bounds.height >= height) {
      this.emit('resized', bounds);
      return;
    }
    await this.setBounds({
      width: Math.max(bounds.width, width),
      height: Math.max(bounds.height, height),
    });
  }

  /** A question that fails, say because the page is gone, must not keep a window open for ever. */
  private async askWhetherToClose(): Promise<boolean> {
    try {
      return (await this.options.canClose?.(this)) ?? true;
    } catch (error) {
      console.error('The window closes, since the question whether it may has failed:', error);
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

  /** A page that waits for a dialog does nothing else, so each is answered at once. */
  private answerDialog(type: string): void {
    const isCloseWish = type === 'beforeunload' && !this.page.isLeaving;
    const accept = type === 'beforeunload' && this.page.isLeaving;
    this.target.session.sendIfOpen('Page.handleJavaScriptDialog', { accept });
    if (isCloseWish) void this.close();
  }
}
