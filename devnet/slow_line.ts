import { setTimeout } from 'node:timers/promises';

/** A slow internet connection. All clients share it, and each request waits until those before it are sent. */
export class SlowLine {
  private readonly freeAt = { up: 0, down: 0 };

  /** `delayMs` is how long a request and its answer take even if they are short. */
  constructor(
    private readonly bytesPerMs: number,
    private readonly delayMs = 0,
  ) {}

  /** Resolves when this many bytes have arrived. */
  async carry(direction: 'up' | 'down', bytes: number): Promise<void> {
    const start = Math.max(performance.now(), this.freeAt[direction]);
    const end = start + bytes / this.bytesPerMs;
    this.freeAt[direction] = end;
    const delay = direction === 'up' ? this.delayMs : 0;
    await setTimeout(end + delay - performance.now());
  }
}
