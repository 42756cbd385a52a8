/*
 * Two triggers lead to the same vacuum: a repeating timer, and a delay that starts when a window
 * loses the focus. Both first compare the number of free pages with a minimum, then start one
 * interval that frees a portion at each tick. `vacuumIntervalId` tells whether a vacuum is
 * running, so there is at most one at a time. It ends when no free page is left, after an error,
 * on `cleanup`, or, if the blur started it, once a window has the focus again.
 */
import type { Database } from 'better-sqlite3';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

/**
 * Focus events of the application's windows. `onFocus` and `onBlur` return a function that removes the
 * listener.
 */
export interface WindowFocus {
  onFocus(listener: () => void): () => void;
  onBlur(listener: () => void): () => void;
  hasFocusedWindow(): boolean;
}

/**
 * Decides whether a focused window ends the vacuum: 'user-activity' stops, 'periodic' continues.
 */
type Reason = 'periodic' | 'user-activity';

const TIMING = {
  vacuumIntervalMs: 1 * DURATION.SECONDS,
  periodicVacuumMs: 30 * DURATION.MINUTES,
  blurredTimeoutMs: 5 * DURATION.SECONDS,
};

const isDebugging = process.env.DB_VACUUM_MANAGER_DEBUG === '1';

/**
 * Returns the database's free pages to the file system in small portions. Runs at regular intervals, and
 * while no window has the focus.
 */
export class DBVacuumManager {
  /**
   * `exec` blocks the thread until it is done, so this limits the length of each pause.
   */
  private readonly pagesPerChunk = 500;
  /**
   * Applies only to the start. A running vacuum continues below it: 1200 free pages go as 500, 500
   * and 200.
   */
  private readonly minPagesForVacuum = 500;

  private blurredAtTimeoutId: ReturnType<typeof setTimeout> | null = null;
  private periodicVacuumIntervalId: ReturnType<typeof setInterval> | null = null;
  private vacuumIntervalId: ReturnType<typeof setInterval> | null = null;
  private vacuumTriggerReason: Reason | null = null;
  private stopListening: Array<() => void> = [];

  constructor(
    private readonly db: Database,
    private readonly windows?: WindowFocus,
    private readonly timing = TIMING,
  ) {
    this.schedulePeriodicVacuum();
    this.monitorWindowStates();
  }

  /** Starts giving unused space of the database back to the disk, unless this is running already. */
  startVacuum(reason: Reason): void {
    // The first reason stays in force. A blur during a periodic vacuum does not make it stop at
    // the next focus.
    if (this.isVacuuming()) return;
    this.vacuumTriggerReason = reason;
    let vacuumed = 0;
    this.vacuumIntervalId = setInterval(() => {
      guard(() => {
        // After an error the interval is stopped, otherwise each tick could fail and log again.
        // The next trigger may start a new one.
        vacuumed += this.vacuumChunk(vacuumed);
      }, this.stopVacuum);
    }, this.timing.vacuumIntervalMs);
  }

  /**
   * An arrow function, because it is passed to `guard` without its object and still needs `this`.
   */
  stopVacuum = (): void => {
    if (this.vacuumIntervalId) clearInterval(this.vacuumIntervalId);
    this.vacuumIntervalId = null;
    this.vacuumTriggerReason = null;
  };

  isVacuuming(): boolean {
    return this.vacuumIntervalId !== null;
  }

  hasEnoughPagesToVacuum(): boolean {
    return this.getPagesToVacuumCount() >= this.minPagesForVacuum;
  }

  getPagesToVacuumCount(): number {
    return this.db.pragma('freelist_count', { simple: true }) as number;
  }

  hasFocusedWindow(): boolean {
    // Without `windows` no window counts as focused.
    return this.windows?.hasFocusedWindow() ?? false;
  }

  /** Stops all timers and listeners. Call it before closing the database. */
  cleanup(): void {
    // Every id is reset and the list emptied, so a second call does no harm.
    if (this.periodicVacuumIntervalId) clearInterval(this.periodicVacuumIntervalId);
    this.periodicVacuumIntervalId = null;
    this.forgetBlur();
    this.stopVacuum();
    for (const stop of this.stopListening) stop();
    this.stopListening = [];
  }

  private schedulePeriodicVacuum(): void {
    const startIfNeeded = () => {
      const check = 'Periodic vacuum check';
      this.startVacuumIfNeeded('periodic', {
        needed: `${check} - starting cleanup`,
        notNeeded: `${check} - no need for cleanup`,
      });
    };
    this.periodicVacuumIntervalId = setInterval(
      () => guard(startIfNeeded),
      this.timing.periodicVacuumMs,
    );
    // This timer alone does not keep the process running.
    this.periodicVacuumIntervalId.unref();
  }

  private monitorWindowStates(): void {
    if (!this.windows) return;
    this.stopListening = [
      this.windows.onBlur(() => this.waitForLastingBlur()),
      this.windows.onFocus(() => {
        // Cancels only a vacuum that is still waiting to start. A running one notices the focus
        // itself at its next tick.
        this.forgetBlur();
        debug(`App focused at ${now()}`);
      }),
    ];
  }

  private waitForLastingBlur(): void {
    // A further blur restarts the delay, so no earlier timeout is left running without its id.
    this.forgetBlur();
    debug(`App blurred at ${now()}. Blurred timeout is ${this.timing.blurredTimeoutMs}ms...`);
    const startIfNeeded = () =>
      this.startVacuumIfNeeded('user-activity', {
        needed: `App still blurred and needs vacuum at ${now()}... Starting vacuum`,
        notNeeded: `No need for vacuum at ${now()}`,
      });
    this.blurredAtTimeoutId = setTimeout(() => {
      this.blurredAtTimeoutId = null;
      guard(startIfNeeded);
    }, this.timing.blurredTimeoutMs);
  }

  private forgetBlur(): void {
    if (this.blurredAtTimeoutId) clearTimeout(this.blurredAtTimeoutId);
    this.blurredAtTimeoutId = null;
  }

  private startVacuumIfNeeded(
    reason: Reason,
    messages: { needed: string; notNeeded: string },
  ): void {
    if (this.hasEnoughPagesToVacuum()) {
      debug(messages.needed);
      this.startVacuum(reason);
    } else {
      debug(`${messages.notNeeded} (${this.getPagesToVacuumCount()}/${this.minPagesForVacuum})`);
    }
  }

  /** Returns the number of freed pages. Stops the vacuum when none is left. */
  private vacuumChunk(vacuumedBefore: number): number {
    // Checked before each portion, so a portion already started is completed even if a window gets
    // the focus.
    if (this.vacuumTriggerReason === 'user-activity' && this.hasFocusedWindow()) {
      info('User became active - pausing vacuum');
      this.stopVacuum();
      return 0;
    }
    const freePages = this.getPagesToVacuumCount();
    if (freePages === 0) {
      debug('vacuum is done: no free pages left');
      this.stopVacuum();
      return 0;
    }
    // With 200 free pages left, this requests 200 instead of 500, which keeps the logged total
    // correct.
    const pages = Math.min(this.pagesPerChunk, freePages);
    const start = performance.now();
    // Use `exec`, which reads all results, because the pragma frees one page for each result that is read.
    this.db.exec(`PRAGMA incremental_vacuum(${pages})`);
    info(`incremental_vacuum(${pages}) took ${Math.round(performance.now() - start)}ms`);
    info(
      `Vacuumed ${vacuumedBefore + pages} total pages (${this.getPagesToVacuumCount()} remaining)`,
    );
    return pages;
  }
}

/**
 * Called from timer callbacks, where an exception would otherwise be uncaught and could end the
 * process.
 */
function guard(run: () => void, onFailure?: () => void): void {
  try {
    run();
  } catch (error) {
    log.error(`[dbVacuumManager] Vacuum error: ${(error as Error).message}`);
    onFailure?.();
  }
}

function info(text: string): void {
  log.info(`[dbVacuumManager] ${text}`);
}

function debug(text: string): void {
  if (isDebugging) log.info(`[dbVacuumManager] ${text}`);
}

function now(): string {
  return new Date().toISOString();
}
