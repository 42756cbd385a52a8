import { setTimeout } from 'node:timers/promises';
import type { Session } from '../browser/connection';
import type { Bounds, WindowState } from '../types';

/** How long we wait for the desktop to change the state of a window. Some desktops ignore the request. */
const CHANGE_WITHIN_MS = 1000;

/** Reads and sets the position, size and state of a window. */
export class WindowFrame {
  private readonly windowId: Promise<number>;

  constructor(private readonly session: Session) {
    this.windowId = session.send('Browser.getWindowForTarget').then(({ windowId }) => windowId);
    // If reading the window's id fails, the methods below throw the error. Avoid an unhandled rejection if
    // none of them is called.
    this.windowId.catch(() => {});
  }

  async getBounds(): Promise<Bounds> {
    const { left = 0, top = 0, width = 0, height = 0 } = await this.read();
    return { x: left, y: top, width, height };
  }

  async setBounds({ x, y, width, height }: Partial<Bounds>): Promise<void> {
    await this.write({ left: x, top: y, width, height });
  }

  async getState(): Promise<WindowState> {
    return (await this.read()).windowState ?? 'normal';
  }

  /**
   * Minimises, maximises or restores the window, or shows it in full screen. Resolves when the desktop has done
   * so. Until then, the browser reports the old state, and refuses some changes to another one.
   */
  async setState(windowState: WindowState): Promise<void> {
    const before = await this.getState();
    await this.write({ windowState });
    if (windowState === before) return;
    const giveUpAt = performance.now() + CHANGE_WITHIN_MS;
    // A minimised window may be maximised when it is restored, so wait for any change.
    while ((await this.getState()) === before && performance.now() < giveUpAt) {
      await setTimeout(10);
    }
  }

  private async read() {
    const windowId = await this.windowId;
    return (await this.session.send('Browser.getWindowBounds', { windowId })).bounds;
  }

  private async write(bounds: object): Promise<void> {
    await this.session.send('Browser.setWindowBounds', { windowId: await this.windowId, bounds });
  }
}
