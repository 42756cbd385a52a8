/** Notices that the computer slept or its clock was set forward. */
import { DURATION } from './constants';

const CHECK_INTERVAL = 10 * DURATION.SECONDS;

export class WallClock {
  private lastSeen: number;

  constructor(private readonly now: () => number) {
    this.lastSeen = now();
  }

  /** To be asked every `CHECK_INTERVAL`. */
  hasJumpedForward(): boolean {
    const before = this.lastSeen;
    this.lastSeen = this.now();
    return this.lastSeen - before > 2 * CHECK_INTERVAL;
  }
}

const clock = new WallClock(Date.now);
let timer: ReturnType<typeof setInterval> | undefined;

export function initWallClockListener(listener: () => unknown): void {
  if (timer !== undefined) throw new Error('Wall clock listener already init');
  timer = setInterval(() => {
    if (clock.hasJumpedForward()) {
      listener();
    }
  }, CHECK_INTERVAL);
}
