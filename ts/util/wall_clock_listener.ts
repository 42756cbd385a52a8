/** Notices that the computer's clock was set, or that the computer has slept. */
import { DURATION } from './constants';

const CHECK_INTERVAL = 10 * DURATION.SECONDS;
/** Clocks that are merely kept exact move by less. */
const SHORTEST_JUMP = 2 * DURATION.SECONDS;

export class WallClock {
  private lastLead: number;

  /** `steadyNow` is a clock that can't be set, and that may stand still while the computer sleeps. */
  constructor(
    private readonly now: () => number,
    private readonly steadyNow: () => number,
  ) {
    this.lastLead = now() - steadyNow();
  }

  /** By how many milliseconds the clock has jumped since the last call; 0 if it just went on. */
  readJump(): number {
    const before = this.lastLead;
    this.lastLead = this.now() - this.steadyNow();
    const jump = Math.round(this.lastLead - before);
    return Math.abs(jump) < SHORTEST_JUMP ? 0 : jump;
  }
}

export function watchWallClock(): WallClock {
  return new WallClock(
    () => Date.now(),
    () => performance.now(),
  );
}

const clock = watchWallClock();
let timer: ReturnType<typeof setInterval> | undefined;

export function initWallClockListener(listener: () => unknown): void {
  if (timer !== undefined) throw new Error('Wall clock listener already init');
  timer = setInterval(() => {
    if (clock.readJump() !== 0) listener();
  }, CHECK_INTERVAL);
}
