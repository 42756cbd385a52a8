/** Menus as the application describes them, and as its pages draw them. */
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
  // These four are for the menus of macOS.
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
      /** What the runtime itself does; such an item needs no action, and has the usual keys. */
      role?: MenuRole;
      action?: () => void;
      /** As in "Control+Plus", "CommandOrControl+R", "F5". */
      accelerator?: string;
      isEnabled?: boolean;
    };

/** The letter after "&" in the label opens the menu together with Alt. */
export type Menu = { label: string; items: MenuItem[] };

/** `null` draws a line between items. */
export type PageMenuItem = {
  label: string;
  isEnabled: boolean;
  /** Names the item when somebody chooses it. */
  command: number;
  /** As people know them: "Ctrl+Shift+I". */
  keyLabel?: string;
  /** Combinations that choose the item, in the page's own notation. */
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

/** No number comes twice: a click on a menu that was just replaced must not choose something else. */
let lastCommand = 0;

/** Numbers the items and keeps what they do, which a page could not. */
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
    // Text fields know the editing keys themselves, and keep their own history.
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
