/** The browser's debugging protocol over a private pipe: JSON messages that end with a zero byte. */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;

type Answer = { id: number; result?: unknown; error?: { message: string } };
type Event = { method: keyof ProtocolMapping.Events; params: never; sessionId?: string };

type Waiting = {
  session: Session;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
};

/** A command fails with this error if the browser or the page has closed. */
export class ConnectionClosedError extends Error {}

/** A debugging session with the browser itself or with one of its pages. */
export class Session extends EventEmitter<ProtocolMapping.Events> {
  readonly closed: Promise<void>;
  markClosed = () => {};

  constructor(
    private readonly connection: Connection,
    readonly id?: string,
  ) {
    super();
    this.closed = new Promise(resolve => {
      this.markClosed = resolve;
    });
  }

  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    return this.connection.send(this, method, params[0]);
  }

  /**
   * Sends a command without waiting for its result. Ignores errors, since it only fails if the browser or the
   * page has closed.
   */
  sendIfOpen<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['paramsType']
  ): void {
    this.send(method, ...params).catch(() => {});
  }
}

export class Connection {
  readonly browser = new Session(this);
  private readonly sessions = new Map<string, Session>();
  private readonly waiting = new Map<number, Waiting>();
  private lastId = 0;
  private isOpen = true;

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    output.on('error', () => this.close());
    input.on('error', () => this.close());
    input.on('close', () => this.close());
    readMessages(input, text => this.receive(JSON.parse(text)));
  }

  openSession(id: string): Session {
    const session = new Session(this, id);
    this.sessions.set(id, session);
    return session;
  }

  send(session: Session, method: string, params?: object): Promise<never> {
    return new Promise((resolve, reject) => {
      if (!this.isOpen) throw new ConnectionClosedError('The browser is gone');
      if (session.id && !this.sessions.has(session.id)) {
        throw new ConnectionClosedError('The page is gone');
      }
      const id = ++this.lastId;
      this.waiting.set(id, { session, resolve, reject });
      this.output.write(`${JSON.stringify({ id, method, params, sessionId: session.id })}\0`);
    });
  }

  private receive(message: Answer | Event): void {
    if ('id' in message) {
      this.receiveAnswer(message);
      return;
    }
    const session = message.sessionId ? this.sessions.get(message.sessionId) : this.browser;
    session?.emit(message.method, message.params);
    if (message.method === 'Target.detachedFromTarget') {
      this.closeSession((message.params as { sessionId: string }).sessionId);
    }
  }

  private receiveAnswer({ id, result, error }: Answer): void {
    const waiting = this.waiting.get(id);
    this.waiting.delete(id);
    if (error) waiting?.reject(new Error(error.message));
    else waiting?.resolve(result as never);
  }

  private closeSession(id: string): void {
    const session = this.sessions.get(id);
    this.sessions.delete(id);
    this.rejectWaiting(waiting => waiting.session === session);
    session?.markClosed();
  }

  private close(): void {
    this.isOpen = false;
    this.rejectWaiting(() => true);
    for (const id of this.sessions.keys()) this.closeSession(id);
    this.browser.markClosed();
  }

  private rejectWaiting(isMeant: (waiting: Waiting) => boolean): void {
    for (const [id, waiting] of this.waiting) {
      if (!isMeant(waiting)) continue;
      this.waiting.delete(id);
      waiting.reject(new ConnectionClosedError('The browser or its page is gone'));
    }
  }
}

/**
 * Calls `receive` for each message. A message ends with a zero byte. It may have several megabytes, so its
 * parts are joined only once.
 */
function readMessages(input: Readable, receive: (text: string) => void): void {
  let parts: Buffer[] = [];
  input.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      parts.push(data.subarray(start, end));
      const message = Buffer.concat(parts).toString();
      // Use a separate task, so that an error in a listener does not lose the next message.
      queueMicrotask(() => receive(message));
      parts = [];
      start = end + 1;
    }
    if (start < data.length) parts.push(data.subarray(start));
  });
}
