import { spawn } from 'node:child_process';
import { once } from 'node:events';

/**
 * Starts a D-Bus for a test. This process then uses it as its session bus and its system bus. `settings` is
 * the option of `dbus-daemon` that selects the configuration.
 */
export async function startTestBus(settings = '--session'): Promise<() => Promise<void>> {
  const daemon = spawn('dbus-daemon', [settings, '--nofork', '--print-address'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const [address] = await once(daemon.stdout, 'data');
  process.env.DBUS_SESSION_BUS_ADDRESS = String(address).trim();
  process.env.DBUS_SYSTEM_BUS_ADDRESS = process.env.DBUS_SESSION_BUS_ADDRESS;
  return async () => {
    daemon.kill();
    await once(daemon, 'exit');
  };
}
