/** One side of the channel between the main process and a page. Both sides use this class. */
import type { Codec } from './codec';
import { UnknownChannelError } from './errors';
import { OWN_PREFIX } from './own_contract';
import { Pieces } from './pieces';

type Message =
  | ['call', id: number, name: string, args: unknown[]]
  | ['answer', id: number, value: unknown]
  | ['error', id: number, error: unknown]
  | ['notice', name: string, args: unknown[]];

type Handler = (...args: unknown[]) => unknown;

export type PeerOptions = {
  codec: Codec;
  sendFrame: (frame: string) => void;
  /** Returns the handler of a call. If it returns undefined, the call is refused. */
  findHandler: (name: string) => Handler | undefined;
  findListeners: (name: string) => Iterable<Handler>;
  /** Reports failed listeners and invalid messages. */
  reportError?: (error: unknown) => void;
  /** Calls and notices are only handled once this promise has resolved. Answers are handled at once. */
  ready?: Promise<void>;
};

export class Peer {
  private readonly pieces: Pieces;
  private readonly waiting = new Map<number, PromiseWithResolvers>();
  private lastId = 0;
  private end: Error | undefined;
  private readonly ready: Promise<void>;
  private readonly reportError: (error: unknown) => void;

  constructor(private readonly options: PeerOptions) {
    this.reportError =
      options.reportError ??
      (error => console.error('Handling a message of the other side failed:', error));
    this.ready = options.ready ?? Promise.resolve();
    this.pieces = new Pieces(
      options.sendFrame,
      ({ text, longBytes }) => this.receive(options.codec.decode(text, longBytes) as Message),
      options.codec.base64,
    );
  }

  call(name: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (this.end) throw this.end;
      const id = ++this.lastId;
      this.send(['call', id, name, args]);
      this.waiting.set(id, { resolve, reject });
    });
  }

  notify(name: string, args: unknown[]): void {
    this.send(['notice', name, args]);
  }

  /** Handles a message from the other side. Never throws, since a script in a page could send anything. */
  receiveFrame(frame: string): void {
    try {
      this.pieces.receive(frame);
    } catch (error) {
      this.reportError(error);
    }
  }

  /** Closes the channel: rejects open calls and ignores later messages. */
  close(reason: Error): void {
    this.end = reason;
    for (const { reject } of this.waiting.values()) reject(reason);
    this.waiting.clear();
  }

  private send(message: Message): void {
    if (this.end) return;
    const longBytes: Uint8Array[] = [];
    const text = this.options.codec.encode(message, longBytes);
    this.pieces.send({ text, longBytes }, findQueue(message));
  }

  private receive(message: Message): void {
    switch (message[0]) {
      case 'call': {
        const [, id, name, args] = message;
        void this.ready.then(() => this.answer(id, name, args));
        break;
      }
      case 'notice': {
        const [, name, args] = message;
        void this.ready.then(() => this.tell(name, args));
        break;
      }
      case 'answer':
        this.takeWaiting(message[1])?.resolve(message[2]);
        break;
      case 'error':
        this.takeWaiting(message[1])?.reject(message[2]);
        break;
    }
  }

  private async tell(name: string, args: unknown[]): Promise<void> {
    try {
      const listeners = [...this.options.findListeners(name)];
      await Promise.all(listeners.map(async listen => listen(...args)));
    } catch (error) {
      // After the other side has closed, listeners are expected to fail, so don't report their errors.
      if (!this.end) this.reportError(error);
    }
  }

  private async answer(id: number, name: string, args: unknown[]): Promise<void> {
    try {
      const handle = this.options.findHandler(name);
      if (!handle) throw new UnknownChannelError(`There is no handler for "${name}"`);
      this.send(['answer', id, await handle(...args)]);
    } catch (error) {
      this.send(['error', id, error instanceof Error ? error : new Error(String(error))]);
    }
  }

  private takeWaiting(id: number): PromiseWithResolvers | undefined {
    const waiting = this.waiting.get(id);
    this.waiting.delete(id);
    return waiting;
  }
}

/**
 * Returns the name of the queue in which a message is sent. Messages of one queue arrive in order. The
 * runtime's own messages have no queue, so that they never wait for a large upload.
 */
function findQueue(message: Message): string | undefined {
  const name =
    message[0] === 'call' ? message[2] : message[0] === 'notice' ? message[1] : undefined;
  return name?.startsWith(OWN_PREFIX) ? undefined : name;
}

type PromiseWithResolvers = {
  resolve: (value: unknown) => void;
  reject: (error: unknown) => void;
};
