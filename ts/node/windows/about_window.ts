/*
 * Opens the About window and finds it again on later calls. What is stored is the promise of the
 * window, not the window itself, so a call during the opening waits for the same window instead of
 * opening another. The promise is dropped when the window closes or an attempt fails, and the next
 * call then starts afresh.
 */
import { tr } from '../../localization/locale_tools';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { getThemeFromDb } from '../database/stored_settings';
import { type AppWindow, getRuntime } from '../runtime';
import { describeStart } from '../start_record';
import { findBackgroundColor } from './background_color';
import { getMainWindow } from './main_window';
import { captureClicks } from './open_link';
import { reloadCrashedPage } from './reload_crashed_page';

let aboutWindow: Promise<AppWindow> | undefined;

/** Opens the About window, or shows it if it is already open. */
export async function showAbout(): Promise<void> {
  if (!getMainWindow()) {
    log.info('about window needs mainwindow as parent');
    return;
  }
  try {
    if (aboutWindow) {
      await (await aboutWindow).show();
      return;
    }
    aboutWindow = openAboutWindow();
    await aboutWindow;
  } catch (error) {
    log.warn(`failed to load about window. ${Errors.toString(error)}`);
    // A rejected promise kept here would make the next call fail as well.
    aboutWindow = undefined;
  }
}

export async function closeAbout(): Promise<void> {
  // Waits for a window that is still opening and then closes it. Without one, awaiting undefined
  // gives undefined, and nothing happens.
  await (await aboutWindow)?.close();
}

async function openAboutWindow(): Promise<AppWindow> {
  const window = await getRuntime().openWindow({
    page: '/about.html',
    title: tr('about'),
    backgroundColor: findBackgroundColor(getThemeFromDb()),
    bounds: { width: 550, height: 550 },
    startRecord: () => describeStart(getThemeFromDb()),
  });
  window.once('closed', () => {
    aboutWindow = undefined;
  });
  captureClicks(window);
  reloadCrashedPage(window);
  return window;
}
