import { Bus, getSessionBus } from './dbus/bus';

type Inhibitor = {
  service: { destination: string; path: string; interface: string };
  /** Returns the D-Bus signature and arguments of the call that prevents sleep. */
  describe: (appName: string, reason: string) => [signature: string, ...values: unknown[]];
  release: string;
};

const SUSPENSION = 4;

/** The services that can prevent sleep. They differ between desktops. */
const INHIBITORS: Inhibitor[] = [
  {
    service: {
      destination: 'org.gnome.SessionManager',
      path: '/org/gnome/SessionManager',
      interface: 'org.gnome.SessionManager',
    },
    describe: (appName, reason) => ['susu', appName, 0, reason, SUSPENSION],
    release: 'Uninhibit',
  },
  {
    service: {
      destination: 'org.freedesktop.PowerManagement',
      path: '/org/freedesktop/PowerManagement/Inhibit',
      interface: 'org.freedesktop.PowerManagement.Inhibit',
    },
    describe: (appName, reason) => ['ss', appName, reason],
    release: 'UnInhibit',
  },
  {
    service: {
      destination: 'org.freedesktop.ScreenSaver',
      path: '/org/freedesktop/ScreenSaver',
      interface: 'org.freedesktop.ScreenSaver',
    },
    describe: (appName, reason) => ['ss', appName, reason],
    release: 'UnInhibit',
  },
];

const SLEEP = {
  path: '/org/freedesktop/login1',
  interface: 'org.freedesktop.login1.Manager',
  member: 'PrepareForSleep',
};

/**
 * Prevents automatic sleep until `release` is called. Resolves to null if the desktop does not support it.
 */
export async function blockSuspension({
  appName,
  reason,
}: {
  appName: string;
  reason: string;
}): Promise<{ release(): void } | null> {
  const bus = await getSessionBus().catch(() => null);
  if (!bus) return null;
  for (const { service, describe, release } of INHIBITORS) {
    try {
      const [cookie] = await bus.call(service, 'Inhibit', ...describe(appName, reason));
      return {
        release: () => void bus.call(service, release, 'u', cookie).catch(() => {}),
      };
    } catch {
      // This desktop does not have this service. Try the next service.
    }
  }
  return null;
}

/** Calls `listener` each time the computer wakes up. Returns a function that removes the listener. */
export function onResume(listener: () => void): () => void {
  const stop = Bus.open('system').then(
    async bus => {
      try {
        await bus.listen(SLEEP, (isGoingToSleep: boolean) => {
          if (!isGoingToSleep) listener();
        });
      } catch (error) {
        // A sandbox, for example, may forbid programs to listen on the system bus.
        console.error('The application will not notice when the computer wakes up:', error);
      }
      return () => bus.close();
    },
    () => () => {},
  );
  return () => void stop.then(end => end());
}
