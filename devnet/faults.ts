/** What the tests let go wrong. */
import { setTimeout } from 'node:timers/promises';
import { Refused } from './http';

export interface Effects {
  /** The connection ends without an answer; a relay in front reports the node as not found. */
  refuse: true;
  /** The request is never answered. */
  hang: true;
  delayMs: number;
  /**
   * The answer has this status. On a storage method it is the status of that sub-request alone.
   * The body is the fault's `body`; for a 421 on a method it is by default the right swarm.
   */
  status: number;
  /** These hashes are left out of the node's answers as if it had never stored them. */
  withhold: 'all' | string[];
  /** The node signs its own entries wrongly, or everyone's entries are wrong in its answers. */
  badSignatures: 'own' | 'all';
  /** The node's clock is ahead by so much. */
  skewMs: number;
  /** The request is carried out, and its answer gets lost. */
  loseAnswer: true;
  /** The chain takes a transaction and forgets it, mines it later, or fails to carry it out. */
  forget: true;
  mineAfterMs: number;
  revert: true;
  /** Any other lie: gets the body of an answer, or of a sub-request's, and gives the one to send. */
  // biome-ignore lint/suspicious/noExplicitAny: tests change bodies of every shape
  change: (body: any) => unknown;
}

export interface Fault extends Partial<Effects> {
  /** Ed25519 key of a node, host name of a server, or "seed"; everybody when absent. */
  at?: string;
  /**
   * Which requests: "relay", "storage", a storage method, or such as "GET /info" for a server;
   * all when absent.
   */
  on?: string;
  /** So many requests only. */
  times?: number;
  /** Asked for each request that fits. */
  when?: () => boolean;
  body?: unknown;
}

export class Faults {
  private active: Fault[] = [];

  /** Returns what takes the fault away again. */
  add(fault: Fault): () => void {
    const added = { ...fault };
    this.active.push(added);
    return () => this.remove(added);
  }

  clear(): void {
    this.active = [];
  }

  /** The first fault with this effect that fits the request; it counts as one of its `times`. */
  take<Name extends keyof Effects>(effect: Name, at: string, on: string[]) {
    const fault = this.active.find(
      ({ at: where = at, on: what, when, [effect]: value }) =>
        value !== undefined &&
        where === at &&
        (what === undefined || on.includes(what)) &&
        (when === undefined || when()),
    );
    if (fault?.times !== undefined) {
      fault.times -= 1;
      if (fault.times <= 0) this.remove(fault);
    }
    return fault as (Fault & Pick<Effects, Name>) | undefined;
  }

  /** Lets a request wait or go under before anybody looks at it. */
  async delay(at: string, on: string[]): Promise<void> {
    if (this.take('refuse', at, on)) throw new Refused();
    if (this.take('hang', at, on)) await new Promise(() => {});
    const slow = this.take('delayMs', at, on);
    if (slow) await setTimeout(slow.delayMs, undefined, { ref: false });
  }

  private remove(fault: Fault): void {
    this.active = this.active.filter(other => other !== fault);
  }
}
