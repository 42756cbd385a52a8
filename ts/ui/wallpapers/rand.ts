const MULTIPLIER = 6364136223846793005n;
const INCREMENT = 1442695040888963407n;

/** Random numbers that are the same on every run for the same seed. */
export class Rand {
  #state: bigint;

  constructor(seed: number) {
    this.#state = BigInt(seed) ^ 0x5deece66dn;
  }

  /** Returns a number from 0 to 1, both included. */
  next(): number {
    this.#state = BigInt.asUintN(64, this.#state * MULTIPLIER + INCREMENT);
    return Number(this.#state >> 33n) / 0x7fffffff;
  }

  range(low: number, high: number): number {
    return low + (high - low) * this.next();
  }

  /** Returns an integer from 0 to `end` - 1. */
  int(end: number): number {
    return Math.min(Math.floor(this.next() * end), end - 1);
  }
}
