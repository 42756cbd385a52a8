import type { Answer, Arguments, Contract, MayWait, Name } from './contract';

type Handler = (...args: never[]) => unknown;

/**
 * The handlers of calls and the listeners of notices, by name. Their first parameters describe the sender,
 * the others are the arguments of the call or notice.
 */
export class Handlers<Calls, Notices, Sender extends unknown[]> {
  private readonly calls = new Map<string, Handler>();
  private readonly notices = new Map<string, Set<Handler>>();

  /** Sets the handler of a call. Throws if it has one already. */
  handle<N extends Name<Calls>>(
    name: N,
    handler: (...args: [...Sender, ...Arguments<Calls[N]>]) => MayWait<Answer<Calls[N]>>,
  ): void {
    if (this.calls.has(name)) throw new Error(`"${name}" has a handler already`);
    this.calls.set(name, handler);
  }

  /** Adds a listener for a notice. Returns a function that removes it. */
  listen<N extends Name<Notices>>(
    name: N,
    listener: (...args: [...Sender, ...Arguments<Notices[N]>]) => void,
  ): () => void {
    const listeners = this.notices.get(name) ?? new Set();
    this.notices.set(name, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  findHandler(name: string, ...sender: Sender) {
    const handler = this.calls.get(name);
    return handler && ((...args: unknown[]) => handler(...([...sender, ...args] as never[])));
  }

  findListeners(name: string, ...sender: Sender) {
    return [...(this.notices.get(name) ?? [])].map(
      listener =>
        (...args: unknown[]) =>
          listener(...([...sender, ...args] as never[])),
    );
  }
}

export type MainHandlers<C extends Contract, Window> = Handlers<
  C['pageCalls'],
  C['pageNotices'],
  [window: Window]
>;
