import { type ChildProcess, spawn } from 'node:child_process';

/** Gives every test run a screen of its own with a small window manager, so that real windows open out of sight. */
export default async function startDisplay() {
  const screen = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  );
  const display = `:${await readDisplayNumber(screen)}`;
  process.env.DISPLAY = display;
  const windowManager = spawn('openbox', [], { stdio: 'ignore', env: process.env });
  windowManager.on('error', error => console.error(`openbox did not start: ${error.message}`));
  return () => {
    windowManager.kill();
    screen.kill();
  };
}

function readDisplayNumber(screen: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    screen.on('error', reject);
    screen.on('exit', code => reject(new Error(`Xvfb ended with code ${code}`)));
    screen.stdio[3]?.once('data', data => resolve(String(data).trim()));
  });
}
