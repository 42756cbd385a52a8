import { existsSync, renameSync, rmSync } from 'node:fs';
import { DURATION } from '../../util/constants';
import { getFileCreationTimestampMs } from '../fs_utility';

/** How many old log files are kept. FILE.1 is the newest of them. */
const MAX_ROTATIONS = 3;
const ROTATION_INTERVAL = 24 * DURATION.HOURS;
const RETRY_DELAY = 12 * DURATION.SECONDS;
const MAX_RETRY_COUNT = 12;

const TAG = '[log]';
const BANNER_EDGE = '='.repeat(70);
const BANNER = [BANNER_EDGE, `${'='.repeat(28)} new log file ${'='.repeat(28)}`, BANNER_EDGE];

/** The functions of the current log file that the rotation needs. */
interface CurrentFile {
  note: (text: string) => void;
  reopen: () => void;
}

/** Renames a log file when it is a day old or full. `LogFile` calls it before each line. */
export class Rotation {
  private checksAt = 0;
  private retryCount = 0;
  /** The number of the next file to rename. −1 if only the new file has to be created. */
  private nextToMove = MAX_ROTATIONS - 1;

  constructor(
    private readonly path: string,
    private readonly file: CurrentFile,
    private readonly now: () => number,
  ) {}

  rotateIfDue(isFull: boolean): void {
    const isRetrying = this.retryCount > 0;
    if (this.now() < this.checksAt && (!isFull || isRetrying)) return;
    // Set the time of the next check first, because the code below may log a line, which calls this method
    // again.
    this.checksAt = this.now() + ROTATION_INTERVAL;
    const isHalfDone = this.nextToMove < MAX_ROTATIONS - 1;
    if (isFull || isHalfDone || this.isOldEnough()) {
      try {
        this.rotate();
      } catch (error) {
        this.retryLater(error);
      }
    }
  }

  private rotate(): void {
    this.moveFiles();
    this.file.reopen();
    for (const text of BANNER) {
      this.file.note(text);
    }
    if (this.retryCount > 0) {
      this.file.note(`${TAG}: rotation succeeded after ${this.retryCount} retries`);
    }
    this.nextToMove = MAX_ROTATIONS - 1;
    this.retryCount = 0;
  }

  private isOldEnough(): boolean {
    const createdAt = getFileCreationTimestampMs(this.path);
    return createdAt === null || createdAt <= this.now() - ROTATION_INTERVAL;
  }

  /** Continues where a failed attempt has stopped. Starting over would delete one file too many. */
  private moveFiles(): void {
    for (; this.nextToMove >= 0; this.nextToMove--) {
      const current = this.nextToMove === 0 ? this.path : `${this.path}.${this.nextToMove}`;
      const next = `${this.path}.${this.nextToMove + 1}`;
      if (existsSync(next)) {
        // Delete the file before logging its deletion, because the disk may be full.
        rmSync(next);
        this.file.note(`${TAG}: removed nextPath during rotation: "${next}"`);
      }
      if (existsSync(current)) {
        renameSync(current, next);
      }
    }
  }

  /**
   * Plans another attempt if another program has locked a file. Until then, logging continues in the old
   * file.
   */
  private retryLater(error: unknown): void {
    const { code } = error as NodeJS.ErrnoException;
    if ((code !== 'EACCES' && code !== 'EPERM') || this.retryCount >= MAX_RETRY_COUNT) {
      this.retryCount = 0;
      this.checksAt = 0;
      throw error;
    }
    this.retryCount += 1;
    this.checksAt = this.now() + RETRY_DELAY;
    this.file.note(`${TAG}: retrying rotation, retryCount=${this.retryCount}`);
  }
}
