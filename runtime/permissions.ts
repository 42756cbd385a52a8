/**
 * What the pages may use of the machine. The debugging protocol cannot change this for windows that
 * leave no traces on the disk, but a small extension can, at once and without a prompt.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';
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

const SCRIPT = 'permissions.js';
const MANIFEST = {
  manifest_version: 3,
  name: 'Permissions',
  version: '1',
  permissions: ['contentSettings'],
  background: { service_worker: SCRIPT },
};

export class Permissions {
  private decisions: PermissionDecisions = {};
  private lastChange = Promise.resolve();
  private readonly folder: string;
  private readonly known = new WeakSet<Browser>();

  /** They hold for the pages of `origin` alone. */
  constructor(
    private readonly origin: string,
    profileFolder: string,
  ) {
    this.folder = path.join(profileFolder, 'permissions');
  }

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

  /** One after the other, and the last word counts. */
  private applyTo(browser: Browser): Promise<void> {
    this.known.add(browser);
    const change = this.lastChange.then(() => this.write(browser));
    this.lastChange = change.catch(() => {});
    return change;
  }

  private async write(browser: Browser): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    await writeFile(path.join(this.folder, 'manifest.json'), JSON.stringify(MANIFEST));
    await writeFile(path.join(this.folder, SCRIPT), '');
    await browser.runInExtension({ folder: this.folder, script: SCRIPT }, this.describeChange());
  }

  private describeChange(): string {
    const names = Object.keys(SETTINGS) as PermissionName[];
    const settings = [
      // Copying and pasting is what every application does.
      ['clipboard', 'allow'],
      ...names.map(name => [SETTINGS[name], this.decisions[name] ? 'allow' : 'block']),
    ];
    const pages = `${this.origin}/*`;
    // On a busy machine the extension runs before it has got what it may use.
    return `(async () => {
      for (let tries = 0; !globalThis.chrome?.contentSettings && tries < 500; tries++) {
        await new Promise(resolve => setTimeout(resolve, 10));
      }
      await Promise.all(
        ${JSON.stringify(settings)}.map(([name, setting]) => chrome.contentSettings[name].set({
          primaryPattern: ${JSON.stringify(pages)},
          setting,
          scope: 'incognito_session_only',
        })));
    })()`;
  }
}
