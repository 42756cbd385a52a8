/** Detects that the computer's clock was set or that the computer has slept. */
import { DURATION } from './constants';

const CHECK_INTERVAL = 10 * DURATION.SECONDS;
/** Smaller changes of the clock are ignored, because they are usual corrections by a time server. */
const SHORTEST_JUMP = 2 * DURATION.SECONDS;

export class WallClock {
  private lastLead: number;

  /**
   * `now` reads the computer's clock. `steadyNow` reads a clock that nobody can set, but that may stop while
   * the computer sleeps.
   */
  constructor(
    private readonly now: () => number,
    private readonly steadyNow: () => number,
  ) {
    this.lastLead = now() - steadyNow();
  }

  /** Returns by how many milliseconds the clock has jumped since the last call, or 0 if it has not. */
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
