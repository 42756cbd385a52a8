/*
 * Runs an X server and a window manager as child processes, and hands back the display name with a
 * function that kills both. The default export also sets DISPLAY for this process, whereas
 * openDisplay leaves it alone, so several screens can be open at once.
 */
import { type ChildProcess, spawn } from 'node:child_process';

/**
 * Starts a virtual screen with a small window manager for this process, so that its windows open out of
 * sight.
 */
export default async function startDisplay(): Promise<() => void> {
  const { name, end } = await openDisplay();
  process.env.DISPLAY = name;
  return end;
}

export async function openDisplay() {
  const screen = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  );
  const name = `:${await readDisplayNumber(screen)}`;
  const env = { ...process.env, DISPLAY: name };
  const windowManager = spawn('openbox', [], { stdio: 'ignore', env });
  windowManager.on('error', error => console.error(`openbox did not start: ${error.message}`));
  const end = () => {
    windowManager.kill();
    screen.kill();
  };
  return { name, end };
}

function readDisplayNumber(screen: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    screen.on('error', reject);
    screen.on('exit', code => reject(new Error(`Xvfb ended with code ${code}`)));
    // Xvfb writes its chosen number to descriptor 3, so "7" and a newline become ":7". Later exits
    // change nothing, as the promise is settled.
    screen.stdio[3]?.once('data', data => resolve(String(data).trim()));
  });
}
