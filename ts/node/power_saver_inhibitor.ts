/** Prevents automatic sleep, during which the application would miss calls and messages. */
import { type ChildProcess, spawn } from 'node:child_process';
import { blockSuspension, onResume } from '../../runtime';
import { log } from '../util/logger';
import { isLinux } from '../util/os';
import { APP_NAME, PACKAGE_NAME } from './settings/application_names';

type Blocker = Awaited<ReturnType<typeof blockSuspension>>;

let inhibitor: ChildProcess | undefined;
let blocker: Promise<Blocker> | undefined;
let stopWatchingSleep: (() => void) | undefined;

/** Starts to prevent sleep. Can be called repeatedly, for example each time the computer wakes up. */
export function startAppSuspensionBlocker(): void {
  if (process.env.VESSA_ALLOW_APP_SUSPENSION) {
    log.info('VESSA_ALLOW_APP_SUSPENSION is set, so we do not prevent app suspension');
    return;
  }
  stopWatchingSleep ??= onResume(startAppSuspensionBlocker);
  if (isLinux()) startInhibitor();
  else startBlocker();
}

export function stopAppSuspensionBlocker(): void {
  stopWatchingSleep?.();
  stopWatchingSleep = undefined;
  inhibitor?.kill();
  inhibitor = undefined;
  void blocker?.then(started => started?.release());
  blocker = undefined;
}

/** Starts a helper program that prevents sleep. It ends with our process, even if that is killed. */
function startInhibitor(): void {
  if (inhibitor) return;
  const options = [
    '--what=idle',
    `--who=${APP_NAME}`,
    `--why=Keeping ${PACKAGE_NAME} running`,
    '--mode=block',
  ];
  const child = spawn('systemd-inhibit', [...options, 'cat'], {
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  inhibitor = child;
  const forget = (hasFailed: boolean) => {
    if (inhibitor !== child) return;
    inhibitor = undefined;
    if (hasFailed) startBlocker();
  };
  child.once('exit', code => forget(code !== 0));
  child.once('error', () => forget(true));
}

function startBlocker(): void {
  blocker ??= blockSuspension({ appName: APP_NAME, reason: `Keeping ${PACKAGE_NAME} running` });
}
