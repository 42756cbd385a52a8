/** Simulates faults of nodes and servers for tests. */
import { setTimeout } from 'node:timers/promises';
import { Refused } from './http';
import type { SlowLine } from './slow_line';

export interface Effects {
  /**
   * Closes the connection without an answer. If the request came through a relay, the relay reports that it
   * could not reach the node or server.
   */
  refuse: true;
  /** Never answers the request. */
  hang: true;
  delayMs: number;
  /** Answers only after this promise has resolved. See `hold`. */
  until: Promise<void>;
  /** Sends requests of clients to nodes, and the answers, over this slow connection. */
  line: SlowLine;
  /**
   * Answers with this HTTP status and the fault's `body`. If `on` is a storage method, only that request of a
   * batch fails. Without a `body`, the answer then lists the nodes of the right swarm, which clients expect
   * with status 421.
   */
  status: number;
  /** Leaves these messages out of the node's answers, as if it had never stored them. */
  withhold: 'all' | string[];
  /** Makes signatures in answers wrong: only the node's own, or those of all nodes in its answers. */
  badSignatures: 'own' | 'all';
  /** Sets the node's clock ahead by this many milliseconds. */
  skewMs: number;
  /** Executes the request, but does not send the answer. */
  loseAnswer: true;
  /**
   * For transactions on the blockchain: the chain accepts a transaction, but then loses it (`forget`),
   * executes it later, or lets it fail (`revert`).
   */
  forget: true;
  mineAfterMs: number;
  revert: true;
  /** Receives the body of an answer, or of one answer in a batch. Returns the body to send instead. */
  // biome-ignore lint/suspicious/noExplicitAny: tests change bodies of every shape
  change: (body: any) => unknown;
}

export interface Fault extends Partial<Effects> {
  /**
   * Where the fault occurs: the Ed25519 key of a node, the host name of a server, or "seed". If it is left
   * out, the fault occurs everywhere.
   */
  at?: string;
  /**
   * The requests that are affected: "relay", "storage", a storage method, or for a server a text such as "GET
   * /info". If it is left out, all of them.
   */
  on?: string;
  /** How many requests are affected. If it is left out, all of them. */
  times?: number;
  /** Called for each matching request. Returns true if the fault affects that request. */
  when?: () => boolean;
  body?: unknown;
}

export class Faults {
  private active: Fault[] = [];

  /** Returns a function that removes the fault. */
  add(fault: Fault): () => void {
    const added = { ...fault };
    this.active.push(added);
    return () => this.remove(added);
  }

  /**
   * Delays all matching requests until the returned function is called. Use it instead of `delayMs` if the test
   * has to do something before the answer arrives, because that can take any time on a busy machine.
   */
  hold(fault: Fault): () => void {
    let release = () => {};
    const until = new Promise<void>(resolve => {
      release = resolve;
    });
    const remove = this.add({ ...fault, until });
    return () => {
      remove();
      release();
    };
  }

  clear(): void {
    this.active = [];
  }

  /**
   * Returns the first fault with this effect that matches the request. A fault with a number of `times` is
   * removed after it was returned that often.
   */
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

  /**
   * Call it before handling a request. Applies the faults `refuse`, `hang`, `until` and `delayMs` that match it.
   */
  async delay(at: string, on: string[]): Promise<void> {
    if (this.take('refuse', at, on)) throw new Refused();
    if (this.take('hang', at, on)) await new Promise(() => {});
    await this.take('until', at, on)?.until;
    const slow = this.take('delayMs', at, on);
    if (slow) await setTimeout(slow.delayMs, undefined, { ref: false });
  }

  private remove(fault: Fault): void {
    this.active = this.active.filter(other => other !== fault);
  }
}
