import type { Session } from '../browser/connection';
import type { WindowState } from '../types';
import type { MenuRole } from './menu';
import type { Zoom } from './zoom';

const EDITING_COMMANDS: Partial<Record<MenuRole, string>> = {
  undo: 'undo',
  redo: 'redo',
  cut: 'cut',
  copy: 'copy',
  paste: 'paste',
  selectall: 'selectAll',
};

const Z = { key: 'z', code: 'KeyZ', windowsVirtualKeyCode: 90 };
const [CONTROL, SHIFT] = [2, 8];
/**
 * The key presses for undo and redo. Some editors have their own history, which reacts only to these keys.
 */
const HISTORY_KEYS: Record<string, object> = {
  undo: { ...Z, modifiers: CONTROL },
  redo: { ...Z, modifiers: CONTROL + SHIFT },
};

interface TargetWindow {
  readonly zoom: Zoom;
  getState(): Promise<WindowState>;
  setState(state: WindowState): Promise<void>;
  hide(): Promise<void>;
  close(): Promise<void>;
  toggleDeveloperTools(): Promise<void>;
}

/** Runs the built-in action of a menu item. `session` is the connection to the page. */
export async function runRole(
  role: MenuRole,
  window: TargetWindow,
  session: Session,
): Promise<void> {
  const command = EDITING_COMMANDS[role];
  if (command) {
    runEditingCommand(session, command);
    return;
  }
  const toggleState = async (state: 'fullscreen' | 'maximized') =>
    window.setState((await window.getState()) === state ? 'normal' : state);
  switch (role) {
    case 'resetzoom':
      await window.zoom.reset();
      break;
    case 'zoomin':
      await window.zoom.step(1);
      break;
    case 'zoomout':
      await window.zoom.step(-1);
      break;
    case 'togglefullscreen':
      await toggleState('fullscreen');
      break;
    case 'zoom':
      await toggleState('maximized');
      break;
    case 'minimize':
    case 'hide':
      await window.hide();
      break;
    case 'close':
      await window.close();
      break;
    case 'toggledevtools':
      await window.toggleDeveloperTools();
      break;
  }
}

/**
 * Simulates the key presses for an editing command, because scripts are not allowed to run some commands,
 * such as pasting.
 */
function runEditingCommand(session: Session, command: string): void {
  const keys = HISTORY_KEYS[command];
  session.sendIfOpen('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    commands: [command],
    ...keys,
  });
  session.sendIfOpen('Input.dispatchKeyEvent', { type: 'keyUp', ...keys });
}
