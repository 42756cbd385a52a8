import { EventEmitter } from 'node:events';

const SMALLEST = 0.5;
/** As the settings offer it: beyond it, no screen is laid out for so few pixels. */
const LARGEST = 2;

/** What somebody has chosen by the mouse wheel or a menu, for whoever keeps it. */
type ZoomEvents = { chosen: [factor: number] };

/**
 * The browser's own zoom, under which all measures of a page stay equal. It is the same in all
 * windows, and the next start begins with it.
 */
export class Zoom extends EventEmitter<ZoomEvents> {
  constructor(private readonly runInExtension: (code: string) => Promise<unknown>) {
    super();
  }

  /** 1 is the natural size. */
  async set(factor: number): Promise<void> {
    await this.change(`${Number(factor)}`);
  }

  /** To the natural size. */
  reset(): Promise<void> {
    return this.choose('1');
  }

  /** By so many tenths of the natural size. */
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
