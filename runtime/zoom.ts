const SMALLEST = 0.5;
/** As the settings offer it: beyond it, no screen is laid out for so few pixels. */
const LARGEST = 2;

/**
 * The browser's own zoom, under which all measures of a page stay equal. It is the same in all
 * windows, and the next start begins with it.
 */
export class Zoom {
  constructor(private readonly runInExtension: (code: string) => Promise<void>) {}

  /** 1 is the natural size. */
  set(factor: number): Promise<void> {
    return this.change(`${Number(factor)}`);
  }

  /** By so many tenths of the natural size. */
  step(steps: number): Promise<void> {
    return this.change(
      `(Math.round(10 * await chrome.settingsPrivate.getDefaultZoom()) + ${Number(steps)}) / 10`,
    );
  }

  private change(factor: string): Promise<void> {
    return this.runInExtension(
      `const factor = Math.min(Math.max(${factor}, ${SMALLEST}), ${LARGEST});
      await chrome.settingsPrivate.setDefaultZoom(factor);`,
    );
  }
}
