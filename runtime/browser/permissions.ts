/**
 * Sets the permissions of pages, such as camera and microphone. The debugging protocol cannot change them in
 * incognito windows, but our extension can, without asking the user.
 */
import type { Browser } from './browser';
import { ConnectionClosedError } from './connection';

/** The name of each permission in the browser's settings. */
const SETTINGS = {
  camera: 'camera',
  microphone: 'microphone',
  notifications: 'notifications',
  geolocation: 'location',
} as const;

export type PermissionName = keyof typeof SETTINGS;
/** Permissions that are left out are denied. */
export type PermissionDecisions = Partial<Record<PermissionName, boolean>>;

export class Permissions {
  private decisions: PermissionDecisions = {};
  private readonly known = new WeakSet<Browser>();

  /** The permissions apply only to pages of `origin`. */
  constructor(private readonly origin: string) {}

  async change(decisions: PermissionDecisions, browser: Browser | undefined): Promise<void> {
    this.decisions = decisions;
    if (browser) await this.applyTo(browser);
  }

  /**
   * Sets the permissions in a new browser, once its first page is open. Until then the browser denies
   * everything. If this fails, the next window tries again.
   */
  async prepare(browser: Browser): Promise<void> {
    if (this.known.has(browser)) return;
    try {
      await this.applyTo(browser);
    } catch (error) {
      if (error instanceof ConnectionClosedError) return;
      console.error('Setting the permissions of pages failed, so all are denied:', error);
    }
  }

  private async applyTo(browser: Browser): Promise<void> {
    this.known.add(browser);
    try {
      await browser.extension.run(this.describeChange());
    } catch (error) {
      this.known.delete(browser);
      throw error;
    }
  }

  private describeChange(): string {
    const names = Object.keys(SETTINGS) as PermissionName[];
    const settings = [
      // Pages may always copy and paste.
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
