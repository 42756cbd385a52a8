import { closeSync, fstatSync, mkdirSync, openSync, readSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { DURATION, FILESIZE } from '../../util/constants';
import type { LogLine } from '../../util/log_entry';
import { LogLevel, toLogLine } from '../../util/log_entry';
import { Rotation } from './rotation';

const FIRST_PAUSE = DURATION.SECONDS;
const LONGEST_PAUSE = 10 * DURATION.MINUTES;
const LINE_FEED = 10;
/** A larger file is rotated at once, which limits the disk space for logs. */
const MOST_BYTES = 20 * FILESIZE.MB;

/**
 * Writes a log file. Lines are written synchronously. If writing fails, logging pauses, each time twice as
 * long. Lines during a pause are lost. Never throws.
 */
export class LogFile {
  private file: number | null = null;
  private size = 0;
  private readonly rotation: Rotation;
  /** How long to pause after the last failure, in milliseconds. 0 if there was none. */
  private pause = 0;
  private failedAt = 0;

  constructor(
    private readonly path: string,
    private readonly reportFailure: (error: unknown, pauseMs: number) => void,
    private readonly now: () => number = Date.now,
  ) {
    const note = (text: string) => this.append(toLogLine(LogLevel.Warn, text, new Date(now())));
    this.rotation = new Rotation(path, { note, reopen: () => this.reopen() }, now);
  }

  write(line: LogLine): void {
    // `abs` ends the pause even if the clock was set back.
    if (Math.abs(this.now() - this.failedAt) < this.pause) return;
    try {
      if (this.file === null) {
        this.reopen();
      }
      this.rotation.rotateIfDue(this.size >= MOST_BYTES);
      this.append(line);
      this.pause = 0;
    } catch (error) {
      this.pauseWriting(error);
    }
  }

  /** Closes the file. Call it after deleting the file, so that the next line creates a new one. */
  close(): void {
    if (this.file !== null) {
      closeSync(this.file);
      this.file = null;
    }
  }

  private reopen(): void {
    mkdirSync(dirname(this.path), { recursive: true });
    const file = openSync(this.path, 'a+');
    this.close();
    this.file = file;
    if (!endsWithLineFeed(file)) {
      writeFileSync(file, '\n');
    }
    this.size = fstatSync(file).size;
  }

  private append(line: LogLine): void {
    const bytes = Buffer.from(`${JSON.stringify(line)}\n`);
    writeFileSync(this.file as number, bytes);
    this.size += bytes.length;
  }

  private pauseWriting(error: unknown): void {
    this.close();
    this.failedAt = this.now();
    this.pause = Math.min(Math.max(2 * this.pause, FIRST_PAUSE), LONGEST_PAUSE);
    this.reportFailure(error, this.pause);
  }
}

/** Returns false if the last line is incomplete, for example after a power cut. */
function endsWithLineFeed(file: number): boolean {
  const { size } = fstatSync(file);
  const last = Buffer.alloc(1);
  return size === 0 || (readSync(file, last, 0, 1, size - 1) === 1 && last[0] === LINE_FEED);
}
