/** A connection to D-Bus, over which the programs of a desktop call each other. */
import type { Socket } from 'node:net';
import { type BusKind, connectToBus } from './address';
import { ExportedObjects, type Interfaces } from './exported_objects';
import { type Message, MessageType, packMessage, unpackMessages } from './message';

const BUS: Target = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

/** How long a program may take to answer a call. If it has to be started first, it needs several seconds. */
const ANSWERS_WITHIN_MS = 10_000;

export type Target = { destination: string; path: string; interface: string };

type SignalFilter = { path?: string; interface: string; member: string };

type Waiting = {
  resolve: (body: unknown[]) => void;
  reject: (error: Error) => void;
  timer: ReturnType<typeof setTimeout>;
};
type Listener = SignalFilter & {
  // biome-ignore lint/suspicious/noExplicitAny: the sender decides what comes.
  receive: (...body: any[]) => void;
};

class BusError extends Error {
  constructor(
    /** The D-Bus name of the error, such as "org.freedesktop.DBus.Error.ServiceUnknown". */
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export class Bus {
  /** Our address on the bus. */
  name = '';
  isOpen = true;
  private lastSerial = 0;
  private readonly waiting = new Map<number, Waiting>();
  private readonly listeners = new Set<Listener>();
  private readonly objects = new ExportedObjects();

  private constructor(private readonly socket: Socket) {
    let rest = Buffer.alloc(0);
    socket.on('data', data => {
      try {
        rest = Buffer.from(
          unpackMessages(Buffer.concat([rest, data]), message => this.receive(message)),
        );
      } catch (error) {
        socket.destroy(error as Error);
      }
    });
    socket.on('error', error => console.error('The connection to D-Bus failed:', error));
    socket.on('close', () => this.end());
  }

  /** Connects to a bus and logs in. Rejects if there is no such bus. */
  static async open(kind: BusKind): Promise<Bus> {
    const socket = await connectToBus(kind);
    await authenticate(socket);
    const bus = new Bus(socket);
    [bus.name] = (await bus.call(BUS, 'Hello')) as [string];
    return bus;
  }

  /**
   * Calls a method of another program. Resolves to the values that it returns. Rejects if it does not answer in
   * time.
   */
  call(target: Target, member: string, signature = '', ...body: unknown[]): Promise<unknown[]> {
    return new Promise((resolve, reject) => {
      if (!this.isOpen) throw new BusError('Disconnected', 'The connection to D-Bus is closed');
      const serial = this.send({ type: MessageType.call, ...target, member, signature, body });
      const timer = setTimeout(() => {
        this.takeWaiting(serial);
        reject(new BusError('TimedOut', `"${target.destination}" did not answer in time`));
      }, ANSWERS_WITHIN_MS);
      this.waiting.set(serial, { resolve, reject, timer });
      // Keep the process alive until the call is answered.
      this.socket.ref();
    });
  }

  signal(filter: Required<SignalFilter>, signature: string, ...body: unknown[]): void {
    if (this.isOpen) this.send({ type: MessageType.signal, ...filter, signature, body });
  }

  /** Adds a listener for a signal. Returns a function that removes it. */
  async listen(filter: SignalFilter, receive: Listener['receive']): Promise<() => void> {
    const listener = { ...filter, receive };
    this.listeners.add(listener);
    const conditions = Object.entries(filter).map(([name, value]) => `${name}='${value}'`);
    const rule = ["type='signal'", ...conditions].join(',');
    await this.call(BUS, 'AddMatch', 's', rule);
    return () => {
      this.listeners.delete(listener);
      this.call(BUS, 'RemoveMatch', 's', rule).catch(() => {});
    };
  }

  /** Offers methods and properties to other programs. */
  export(path: string, interfaces: Interfaces): void {
    this.objects.add(path, interfaces);
  }

  async hasOwner(name: string): Promise<boolean> {
    const [hasOwner] = await this.call(BUS, 'NameHasOwner', 's', name);
    return hasOwner === true;
  }

  async claimName(name: string): Promise<void> {
    await this.call(BUS, 'RequestName', 'su', name, 0);
  }

  close(): void {
    this.socket.destroy();
    this.end();
  }

  private send(message: Omit<Message, 'serial'>): number {
    const serial = ++this.lastSerial;
    this.socket.write(packMessage({ ...message, serial }));
    return serial;
  }

  private receive(message: Message): void {
    const { type, answerTo = 0, body, errorName = '' } = message;
    if (type === MessageType.call) this.answer(message);
    // Deliver signals a little later, so that a caller who has just received an answer can add a listener
    // first.
    else if (type === MessageType.signal) setImmediate(() => this.hear(message));
    else {
      const waiting = this.takeWaiting(answerTo);
      if (type === MessageType.answer) waiting?.resolve(body);
      else waiting?.reject(new BusError(errorName, String(body[0] ?? errorName)));
    }
  }

  private takeWaiting(serial: number): Waiting | undefined {
    const waiting = this.waiting.get(serial);
    clearTimeout(waiting?.timer);
    this.waiting.delete(serial);
    if (this.waiting.size === 0) this.socket.unref();
    return waiting;
  }

  private hear(message: Message): void {
    for (const { path, interface: name, member, receive } of [...this.listeners]) {
      if (name !== message.interface || member !== message.member) continue;
      if (path === undefined || path === message.path) receive(...(message.body as never[]));
    }
  }

  private answer(call: Message): void {
    const about = { destination: call.sender, answerTo: call.serial };
    try {
      const [signature, ...body] = this.objects.run(call);
      if (!call.isAnswerExpected) return;
      this.send({ type: MessageType.answer, ...about, signature, body });
    } catch (error) {
      const { code = 'org.freedesktop.DBus.Error.Failed', message } = error as BusError;
      const errorName = code.includes('.') ? code : 'org.freedesktop.DBus.Error.Failed';
      this.send({ type: MessageType.error, ...about, errorName, signature: 's', body: [message] });
    }
  }

  private end(): void {
    this.isOpen = false;
    const error = new BusError('Disconnected', 'The connection to D-Bus is closed');
    for (const serial of [...this.waiting.keys()]) this.takeWaiting(serial)?.reject(error);
  }
}

let sessionBus: Promise<Bus> | undefined;

/** Returns the shared connection to the session bus. Opens it again if it was lost. */
export function getSessionBus(): Promise<Bus> {
  const reopen = () => Bus.open('session');
  sessionBus = sessionBus?.then(bus => (bus.isOpen ? bus : reopen()), reopen) ?? reopen();
  return sessionBus;
}

/**
 * Logs in to the bus by sending the current user's id, which the bus compares with the owner of this process.
 */
function authenticate(socket: Socket): Promise<void> {
  const user = Buffer.from(String(process.getuid?.() ?? 0)).toString('hex');
  socket.write(`\0AUTH EXTERNAL ${user}\r\n`);
  return new Promise((resolve, reject) => {
    socket.once('error', reject);
    socket.once('close', () => reject(new Error('D-Bus closed the connection during the login')));
    socket.once('data', answer => {
      socket.off('error', reject);
      if (!answer.toString().startsWith('OK'))
        reject(new Error(`D-Bus refused the login: ${answer}`));
      else {
        socket.write('BEGIN\r\n');
        resolve();
      }
    });
  });
}
