import type { BrowserOptions } from './browser';
import { EXTENSION_ID } from './extension';

const ALWAYS = [
  // The only way in: a pipe that no other program can open.
  '--remote-debugging-pipe',

  // Nothing typed, shown or stored by a page may reach the disk. "--incognito" below does most.
  '--disable-breakpad',
  '--password-store=basic',

  // Pages talk to nobody. Names and addresses lead nowhere, and no proxy looks them up instead.
  '--host-resolver-rules=MAP * ~NOTFOUND',
  '--no-proxy-server',
  '--disable-quic',

  // Neither does the browser itself.
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--load-extension=',
  '--disable-sync',
  '--no-pings',

  // The application decides what pages may use of the machine: no page asks the person.
  '--deny-permission-prompts',
  '--enable-unsafe-extension-debugging',

  // Nothing of the browser shows beside the application, not even where a link leads.
  '--force-app-mode',
  '--noerrdialogs',
  // Only the browser's own settings change the zoom without a word from the browser.
  `--allowlisted-extension-id=${EXTENSION_ID}`,
  '--hide-crash-restore-bubble',
  '--no-default-browser-check',
  '--no-first-run',

  // A hidden window works at full speed, and sounds need no click.
  '--autoplay-policy=no-user-gesture-required',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',

  `--disable-features=${[
    'BackForwardCache',
    'MediaRouter',
    'OptimizationHints',
    'Translate',
    // Names that stand for local addresses would not resolve here, so calls use the addresses.
    'WebRtcHideLocalIpsWithMdns',
  ]}`,
];

export function listStartFlags(options: BrowserOptions): string[] {
  const flags = [...ALWAYS, ...listWindowFlags(options)];
  return options.hasDebuggingPort ? [...flags, '--remote-debugging-port=0'] : flags;
}

/** All that a second start needs, which only hands a window to the running browser. */
export function listWindowFlags({ profileFolder, appName }: BrowserOptions): string[] {
  const flags = [
    '--incognito',
    `--user-data-dir=${profileFolder}`,
    `--class=${appName}`,
    // No window warns of the flags above.
    '--test-type',
  ];
  // Root cannot have the sandbox, and nobody else may go without.
  return process.getuid?.() === 0 ? [...flags, '--no-sandbox'] : flags;
}
