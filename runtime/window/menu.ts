/** The types of menus, for the application and for the page that draws them. */
import { parseAccelerator } from './accelerator';

export type MenuRole =
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectall'
  | 'resetzoom'
  | 'zoomin'
  | 'zoomout'
  | 'togglefullscreen'
  | 'toggledevtools'
  | 'minimize'
  | 'close'
  // The actions from here on are only used in the menus of macOS.
  | 'hide'
  | 'hideothers'
  | 'unhide'
  | 'zoom';

export type MenuItem =
  | { type: 'separator' }
  | {
      type?: undefined;
      label: string;
      id?: string;
      /**
       * A built-in action. The item needs no `action`, and gets the usual keyboard shortcut if `accelerator`
       * is left out.
       */
      role?: MenuRole;
      action?: () => void;
      /** A key combination such as "Control+Plus", "CommandOrControl+R" or "F5". */
      accelerator?: string;
      isEnabled?: boolean;
    };

/** Alt and the letter after "&" in the label open the menu. */
export type Menu = { label: string; items: MenuItem[] };

/** An item of a menu, or `null` for a separator line. */
export type PageMenuItem = {
  label: string;
  isEnabled: boolean;
  /** The item's number, which the page sends when the user chooses it. */
  command: number;
  /** The key combination as text, such as "Ctrl+Shift+I". */
  keyLabel?: string;
  /** The key combinations that choose the item, for `addAccelerator` in the page. */
  keys: string[];
} | null;

export type PageMenu = { label: string; items: PageMenuItem[] };

export type PageMenuBar = { menus: PageMenu[]; isAutoHiding: boolean };

const USUAL_KEYS: Partial<Record<MenuRole, string>> = {
  undo: 'Control+Z',
  redo: 'Control+Shift+Z',
  cut: 'Control+X',
  copy: 'Control+C',
  paste: 'Control+V',
  selectall: 'Control+A',
  resetzoom: 'Control+0',
  zoomin: 'Control+Plus',
  zoomout: 'Control+-',
  togglefullscreen: 'F11',
  toggledevtools: 'Control+Shift+I',
  minimize: 'Control+M',
  close: 'Control+W',
};

const EDITING_ROLES = new Set<MenuRole | undefined>([
  'undo',
  'redo',
  'cut',
  'copy',
  'paste',
  'selectall',
]);

/**
 * The number of the newest menu item. No number is used twice, so that a late click on an old menu cannot
 * choose an item of the new one.
 */
let lastCommand = 0;

/** Keeps the actions of menu items in the main process. The page only knows the items' numbers. */
export class MenuActions {
  private readonly actions = new Map<number, () => void>();

  constructor(
    private readonly runRole: (role: MenuRole) => void,
    private readonly isBar: boolean,
  ) {}

  describe(item: MenuItem): PageMenuItem {
    if (item.type === 'separator') return null;
    const { label, role, action, isEnabled = true } = item;
    const command = ++lastCommand;
    if (isEnabled) this.actions.set(command, action ?? (() => role && this.runRole(role)));
    const accelerator = item.accelerator ?? (role && USUAL_KEYS[role]);
    const parsed = accelerator ? parseAccelerator(accelerator) : undefined;
    // Text fields handle the shortcuts for editing on their own, for example to undo their own changes. So
    // don't add these shortcuts to the window.
    const isBound = this.isBar && !EDITING_ROLES.has(role);
    return {
      label,
      isEnabled,
      command,
      keyLabel: parsed?.label,
      keys: isBound ? (parsed?.keys ?? []) : [],
    };
  }

  run(command: number): void {
    this.actions.get(command)?.();
  }
}
