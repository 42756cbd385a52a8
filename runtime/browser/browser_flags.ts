import { EXTENSION_ID } from './extension';

export type BrowserOptions = {
  program: string;
  profileFolder: string;
  appName: string;
  hungAfterMs: number;
  hasDebuggingPort: boolean;
};

const ALWAYS = [
  // We control the browser over a pipe, which no other program can open.
  '--remote-debugging-pipe',

  // Data of pages must not be written to the disk. "--incognito" below prevents most of these writes, the
  // next flags prevent others.
  '--disable-breakpad',
  '--password-store=basic',

  // Pages have no network. Host names and addresses fail, and no proxy is used.
  '--host-resolver-rules=MAP * ~NOTFOUND',
  '--no-proxy-server',
  '--disable-quic',

  // Prevents requests by the browser itself.
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--load-extension=',
  '--disable-sync',
  '--no-pings',

  // The application sets the permissions of pages. The user is never asked.
  '--deny-permission-prompts',
  '--enable-unsafe-extension-debugging',

  // Hides the browser's own interface, such as the address of a link under the mouse.
  '--force-app-mode',
  '--noerrdialogs',
  // Lets our extension set the zoom through the browser's settings. If we changed the zoom in another way,
  // the browser would show a message about it.
  `--allowlisted-extension-id=${EXTENSION_ID}`,
  '--hide-crash-restore-bubble',
  '--no-default-browser-check',
  '--no-first-run',

  // Let a hidden window work at full speed, and let pages play sounds before the first click.
  '--autoplay-policy=no-user-gesture-required',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',

  `--disable-features=${[
    'BackForwardCache',
    // Turned off, because media keys and other programs could resume a paused voice message.
    'HardwareMediaKeyHandling',
    'MediaRouter',
    'OptimizationHints',
    'Translate',
    // Turned off, because the browser would replace the local IP addresses in calls by names, which pages
    // cannot look up.
    'WebRtcHideLocalIpsWithMdns',
  ]}`,
];

export function listStartFlags(options: BrowserOptions): string[] {
  const flags = [...ALWAYS, ...listWindowFlags(options)];
  return options.hasDebuggingPort ? [...flags, '--remote-debugging-port=0'] : flags;
}

/**
 * The flags for opening a window. If a browser is running already, it opens the window, and the process that
 * was started with these flags ends.
 */
export function listWindowFlags({ profileFolder, appName }: BrowserOptions): string[] {
  const flags = [
    '--incognito',
    `--user-data-dir=${profileFolder}`,
    `--class=${appName}`,
    // Suppresses warnings about the flags above.
    '--test-type',
  ];
  // The sandbox does not work for root. For everybody else it is required.
  return process.getuid?.() === 0 ? [...flags, '--no-sandbox'] : flags;
}
