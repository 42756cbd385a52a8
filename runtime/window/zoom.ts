import { EventEmitter } from 'node:events';

const SMALLEST = 0.5;
/** The largest zoom in the settings. With more, the window would have too few pixels for its layout. */
const LARGEST = 2;

/** `chosen` is sent when the user changes the zoom with the mouse wheel or the menu. */
type ZoomEvents = { chosen: [factor: number] };

/**
 * Controls the browser's own zoom, which is the same in all windows and is restored at the next start. Don't
 * zoom with CSS instead: scripts would measure other lengths than the styles contain.
 */
export class Zoom extends EventEmitter<ZoomEvents> {
  constructor(private readonly runInExtension: (code: string) => Promise<unknown>) {
    super();
  }

  /** Sets the zoom. 1 is the natural size. */
  async set(factor: number): Promise<void> {
    await this.change(`${Number(factor)}`);
  }

  /** Sets the zoom to the natural size. */
  reset(): Promise<void> {
    return this.choose('1');
  }

  /** Changes the zoom by this many steps of 10 %. */
  step(steps: number): Promise<void> {
    return this.choose(
      `(Math.round(10 * await chrome.settingsPrivate.getDefaultZoom()) + ${Number(steps)}) / 10`,
    );
  }

  private async choose(factor: string): Promise<void> {
    this.emit('chosen', Number(await this.change(factor)));
  }

  private change(factor: string): Promise<unknown> {
    return this.runInExtension(
      `const factor = Math.min(Math.max(${factor}, ${SMALLEST}), ${LARGEST});
      await chrome.settingsPrivate.setDefaultZoom(factor);
      return factor;`,
    );
  }
}
