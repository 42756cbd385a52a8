// biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own
type Listener = (...args: any[]) => unknown;

/** The page's bus. Listeners run at once and in order; what one of them throws ends the trigger. */
export class VessaEventEmitter {
  private readonly listeners = new Map<string, Listener[]>();

  on(event: string, listener: Listener): void {
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener]);
  }

  /** `off` knows nothing of the wrapper registered here; only `clear` takes it back. */
  once(event: string, listener: Listener): void {
    const runOnce: Listener = (...args) => {
      this.off(event, runOnce);
      listener(...args);
    };
    this.on(event, runOnce);
  }

  off(event: string, listener: Listener): void {
    const registered = this.listeners.get(event);
    if (registered) {
      this.listeners.set(
        event,
        registered.filter(other => other !== listener),
      );
    }
  }

  /** Every change makes a new list, so a listener's registrations count from the next trigger on. */
  trigger(event: string, ...args: unknown[]): void {
    for (const listener of this.listeners.get(event) ?? []) {
      listener(...args);
    }
  }

  clear(event: string): void {
    this.listeners.delete(event);
  }
}
