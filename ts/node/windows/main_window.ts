/** The main window, and its stored size and position. */
import { isDeepStrictEqual } from 'node:util';
import type { Bounds, Menu, WindowState } from '../../../runtime';
import { DURATION } from '../../util/constants';
import { Errors } from '../../util/describe_error';
import { isDevProd, isTestIntegration } from '../../util/env_vars';
import { log } from '../../util/logger';
import { getThemeFromDb } from '../database/stored_settings';
import { type AppWindow, getRuntime } from '../runtime';
import { APP_NAME } from '../settings/application_names';
import { ephemeralConfig, type WindowGeometry } from '../settings/stores';
import { describeStart } from '../start_record';
import { findBackgroundColor } from './background_color';
import { moveIntoView } from './move_into_view';
import { captureClicks } from './open_link';
import { reloadCrashedPage } from './reload_crashed_page';
import { setup as setUpSpellChecker } from './spell_check';
import { updateTrayMenu } from './tray_icon';
import { watchFocus } from './window_focus';
import { MINIMUM_SIZE, placeWindow } from './window_geometry';

const FOCUS_REPORT_INTERVAL = 5 * DURATION.SECONDS;
const GEOMETRY_SETTLED_MS = 500;
/** In automated tests the developer tools open this much later, so that a test finds the page before them. */
const TEST_TOOLS_DELAY = 5 * DURATION.SECONDS;

let mainWindow: AppWindow | undefined;
let hidesMenuBar = readGeometry().autoHideMenuBar === true;

export function getMainWindow(): AppWindow | undefined {
  return mainWindow;
}

export async function showWindow(): Promise<void> {
  await mainWindow?.show();
  updateTrayMenu();
}

export function setAutoHideMenuBar(isHiding: boolean): void {
  hidesMenuBar = isHiding;
  mainWindow?.setMenuBarAutoHide(isHiding);
  void captureGeometry();
}

interface MainWindowOptions {
  menuBar: Menu[];
  /**
   * The page loads after this promise has resolved, because it needs the open database. Until then the window
   * is empty.
   */
  isReady: unknown;
  canClose: () => Promise<boolean>;
  onClosed: () => void;
}

/** Opens the main window. Resolves when its page has loaded. */
export async function createWindow(options: MainWindowOptions): Promise<void> {
  const { menuBar, isReady, canClose, onClosed } = options;
  const runtime = getRuntime();
  const storedPlace = placeWindow(readGeometry(), await runtime.getDisplays());
  const window = await runtime.openWindow({
    page: '/background.html',
    title: APP_NAME,
    backgroundColor: findBackgroundColor(ephemeralConfig.get('theme')),
    bounds: storedPlace,
    minimumSize: MINIMUM_SIZE,
    startRecord: async () => {
      await isReady;
      return describeStart(getThemeFromDb());
    },
    async prepare(window) {
      window.setMenuBar(menuBar);
      window.setMenuBarAutoHide(hidesMenuBar);
      await moveIntoView(window, storedPlace, readGeometry());
    },
    canClose,
  });
  mainWindow = window;
  window.once('closed', () => {
    mainWindow = undefined;
    onClosed();
  });
  reloadCrashedPage(window);
  watchFocus(window);
  reportFocus(window);
  rememberGeometry(window);
  captureClicks(window);
  reportZoom(window);
  await setUpSpellChecker(window);
  if (readGeometry().maximized === true) await maximize(window);
  openDeveloperTools(window);
}

/**
 * Maximises the window. If the user has minimised it while it was opening, this fails, and the window stays
 * minimised.
 */
async function maximize(window: AppWindow): Promise<void> {
  try {
    await window.setState('maximized');
  } catch (error) {
    log.info(`the window was not maximised: ${Errors.toString(error)}`);
  }
}

/** Opens the developer tools with the window, but only for developers and for tests that ask for them. */
function openDeveloperTools(window: AppWindow): void {
  const isTest = isTestIntegration();
  if (isTest ? !process.env.TEST_OPEN_DEV_TOOLS : !isDevProd()) return;
  const open = () =>
    void window
      .toggleDeveloperTools()
      .catch(error => log.warn(`the developer tools did not open: ${Errors.toString(error)}`));
  setTimeout(open, isTest ? TEST_TOOLS_DELAY : 0);
}

/** Returns the stored size and position of the last window. */
function readGeometry(): WindowGeometry {
  return ephemeralConfig.get('window') ?? {};
}

function reportFocus(window: AppWindow): void {
  const report = () => window.notify('set-window-focus', window.isFocused);
  const timer = setInterval(report, FOCUS_REPORT_INTERVAL);
  window.once('closed', () => clearInterval(timer));
  for (const event of ['focus', 'blur', 'loaded'] as const) window.on(event, report);
  for (const event of ['focus', 'blur'] as const) window.on(event, updateTrayMenu);
  report();
}

/** Sends changes of the zoom to the page, which stores it with the account's settings. */
function reportZoom(window: AppWindow): void {
  const report = (factor: number) => window.notify('zoom-chosen', factor);
  window.zoom.on('chosen', report);
  window.once('closed', () => window.zoom.off('chosen', report));
}

/**
 * Saves the size and position after each resizing. Also saves them when the window loses the focus, because
 * moving it triggers no event.
 */
function rememberGeometry(window: AppWindow): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const captureSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(captureGeometry, GEOMETRY_SETTLED_MS);
  };
  window.on('resized', captureSoon);
  window.on('blur', captureSoon);
  window.once('closed', () => clearTimeout(timer));
}

/** Saves the size, position and theme of the main window, unless it is minimized. */
export async function captureGeometry(): Promise<void> {
  if (!mainWindow) return;
  try {
    const state = await mainWindow.getState();
    if (state === 'minimized') return;
    keepTheme();
    const geometry = describeGeometry(state, await mainWindow.getBounds());
    if (isDeepStrictEqual(geometry, readGeometry())) return;
    log.info(`Updating BrowserWindow config: ${JSON.stringify(geometry)}`);
    ephemeralConfig.set('window', geometry);
  } catch (error) {
    log.warn(`saving the position of the main window failed: ${Errors.toString(error)}`);
  }
}

function keepTheme(): void {
  const theme = getThemeFromDb();
  if (theme !== ephemeralConfig.get('theme')) ephemeralConfig.set('theme', theme);
}

function describeGeometry(state: WindowState, { x, y, width, height }: Bounds): WindowGeometry {
  return {
    maximized: state === 'maximized',
    autoHideMenuBar: hidesMenuBar,
    fullscreen: state === 'fullscreen',
    width,
    height,
    ...(isWayland() ? {} : { x, y }),
  };
}

/** Under Wayland, a window can neither read nor set its position. */
function isWayland(): boolean {
  return Boolean(process.env.WAYLAND_DISPLAY) || process.env.XDG_SESSION_TYPE === 'wayland';
}
