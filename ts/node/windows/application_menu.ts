/** The application menu. */
import type { Menu, MenuItem, MenuRole } from '../../../runtime';
import { tEnglish, tr } from '../../localization/locale_tools';
import { exportLogs } from '../channels/logs';
import type { MainLogs } from '../logs/main_logger';
import { quit } from '../quit';
import { APP_VERSION } from '../settings/application_names';
import { getCurrentDeployment } from '../settings/deployment';
import { showAbout } from './about_window';
import { getMainWindow, showWindow } from './main_window';
import { openLink } from './open_link';

/**
 * What the menus need from outside. The functions below take their actions from here, not from the
 * imports.
 */
interface MenuOptions {
  platform: string;
  showAbout: () => void;
  showWindow: () => void;
  saveDebugLog: () => void;
  openReleaseNotes: () => void;
  openSupportPage: () => void;
  quit: () => void;
}

/**
 * This one object stands in several menus at once, so changing it would change them all.
 */
const SEPARATOR: MenuItem = { type: 'separator' };

/**
 * Connects the entries to the application's functions. `void` drops their promises, because an
 * action returns nothing. The deployment and the main window are looked up at each click, since
 * the window may not exist yet when the menus are built.
 */
export function createMenuBar(logs: MainLogs): Menu[] {
  return createTemplate({
    platform: process.platform,
    showAbout: () => void showAbout(),
    showWindow: () => void showWindow(),
    saveDebugLog: () => void exportLogs(logs),
    // The version follows the address directly, so `RELEASE_NOTES_URL` has to end with whatever
    // belongs before it, such as a slash.
    openReleaseNotes: () =>
      void openLink(`${getCurrentDeployment().RELEASE_NOTES_URL}${APP_VERSION}`, getMainWindow()),
    openSupportPage: () => void openLink(getCurrentDeployment().SUPPORT_URL, getMainWindow()),
    quit: () => void quit(),
  });
}

/**
 * 'darwin' is Node's name for macOS. Every other platform gets the same set of menus.
 */
function createTemplate(options: MenuOptions): Menu[] {
  // Without this check, a missing platform would quietly get the menus for other systems, because
  // undefined is not equal to 'darwin'.
  if (typeof options.platform !== 'string') {
    throw new TypeError('`options.platform` must be a string');
  }
  const isMac = options.platform === 'darwin';
  return isMac ? createMacMenus(options) : createMenus(options);
}

/**
 * Without an application menu, Quit goes into the first menu and About to the end of the help
 * menu.
 */
function createMenus(options: MenuOptions): Menu[] {
  return [
    { label: `&${tr('file')}`, items: [SEPARATOR, quitItem(options)] },
    createEditMenu(),
    createViewMenu(options, 'Control+Plus'),
    { label: `&${tr('window')}`, items: [withRole('minimize', tr('minimize'))] },
    {
      label: `&${tr('vessaHelp')}`,
      items: [...createHelpItems(options), SEPARATOR, aboutItem(options)],
    },
  ];
}

/** macOS has separate menus for the application and for its windows. */
function createMacMenus(options: MenuOptions): Menu[] {
  return [
    {
      label: tEnglish('appName'),
      items: [
        aboutItem(options),
        SEPARATOR,
        SEPARATOR,
        withRole('hide', tr('hide')),
        withRole('hideothers', tr('hideOthers')),
        withRole('unhide', tr('showAll')),
        SEPARATOR,
        quitItem(options),
      ],
    },
    createEditMenu(),
    createViewMenu(options, 'Command+='),
    {
      label: `&${tr('window')}`,
      items: [
        withRole('close', tr('closeWindow'), 'CmdOrCtrl+W'),
        withRole('minimize', tr('minimize'), 'CmdOrCtrl+M'),
        withRole('zoom', tr('appearanceZoom')),
        { label: tr('show'), action: options.showWindow },
      ],
    },
    { label: `&${tr('vessaHelp')}`, items: createHelpItems(options) },
  ];
}

/**
 * These entries have a role and no action, so no function from `MenuOptions` is needed. Both sets
 * of menus share them.
 */
function createEditMenu(): Menu {
  return {
    label: `&${tr('editMenu')}`,
    items: [
      withRole('undo', tr('undo')),
      withRole('redo', tr('redo')),
      SEPARATOR,
      withRole('cut', tr('cut')),
      withRole('copy', tr('copy')),
      withRole('paste', tr('paste')),
      withRole('selectall', tr('selectAll')),
    ],
  };
}

/**
 * `zoomInKeys` is 'Command+=' on macOS and 'Control+Plus' elsewhere. Exporting the logs is the
 * only entry with an action; the others rely on their roles.
 */
function createViewMenu({ saveDebugLog }: MenuOptions, zoomInKeys: string): Menu {
  return {
    label: `&${tr('view')}`,
    items: [
      withRole('resetzoom', tr('actualSize')),
      withRole('zoomin', tr('appearanceZoomIn'), zoomInKeys),
      withRole('zoomout', tr('appearanceZoomOut')),
      SEPARATOR,
      withRole('togglefullscreen', tr('fullScreenToggle')),
      SEPARATOR,
      { label: tr('helpReportABugExportLogs'), action: saveDebugLog },
      withRole('toggledevtools', tr('developerToolsToggle')),
    ],
  };
}

/**
 * Returns a new array without About, which macOS shows in the application menu instead.
 * `createMenus` appends it.
 */
function createHelpItems({ openReleaseNotes, openSupportPage }: MenuOptions): MenuItem[] {
  return [
    { label: tr('updateReleaseNotes'), action: openReleaseNotes },
    { label: tr('supportGoTo'), action: openSupportPage },
  ];
}

/**
 * The parameter hides the imported `showAbout`, so the entry runs the action from the options. The
 * same goes for `quit` below.
 */
function aboutItem({ showAbout }: MenuOptions): MenuItem {
  return { label: tr('about'), action: showAbout };
}

function quitItem({ quit }: MenuOptions): MenuItem {
  return { label: tr('quit'), action: quit };
}

/**
 * Without a third argument, `accelerator` is present but undefined, as for 'cut'.
 */
function withRole(role: MenuRole, label: string, accelerator?: string): MenuItem {
  return { label, role, accelerator };
}
