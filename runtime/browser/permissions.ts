/**
 * What the pages may use of the machine. The debugging protocol cannot change this for windows that
 * leave no traces on the disk, but our extension can, at once and without a prompt.
 */
import type { Browser } from './browser';
import { ConnectionClosedError } from './connection';

/** What the browser's settings call each permission. */
const SETTINGS = {
  camera: 'camera',
  microphone: 'microphone',
  notifications: 'notifications',
  geolocation: 'location',
} as const;

export type PermissionName = keyof typeof SETTINGS;
/** What is not named is refused. */
export type PermissionDecisions = Partial<Record<PermissionName, boolean>>;

export class Permissions {
  private decisions: PermissionDecisions = {};
  private readonly known = new WeakSet<Browser>();

  /** They hold for the pages of `origin` alone. */
  constructor(private readonly origin: string) {}

  async change(decisions: PermissionDecisions, browser: Browser | undefined): Promise<void> {
    this.decisions = decisions;
    if (browser) await this.applyTo(browser);
  }

  /** For a browser that has its first page: until then it refuses everything. */
  async prepare(browser: Browser): Promise<void> {
    if (this.known.has(browser)) return;
    try {
      await this.applyTo(browser);
    } catch (error) {
      if (error instanceof ConnectionClosedError) return;
      console.error('Pages may use nothing of the machine:', error);
    }
  }

  private async applyTo(browser: Browser): Promise<void> {
    this.known.add(browser);
    await browser.extension.run(this.describeChange());
  }

  private describeChange(): string {
    const names = Object.keys(SETTINGS) as PermissionName[];
    const settings = [
      // Copying and pasting is what every application does.
      ['clipboard', 'allow'],
      ...names.map(name => [SETTINGS[name], this.decisions[name] ? 'allow' : 'block']),
    ];
    const pages = `${this.origin}/*`;
    return `await Promise.all(
      ${JSON.stringify(settings)}.map(([name, setting]) => chrome.contentSettings[name].set({
        primaryPattern: ${JSON.stringify(pages)},
        setting,
        scope: 'incognito_session_only',
      })));`;
  }
}
