/**
 * Sends long messages in pieces, so that only messages of the same queue have to wait for them. The lengths
 * below were the fastest in measurements.
 *
 * The first character of each frame is its kind:
 * - "=": a whole text
 * - "+": a piece of a text
 * - ".": the last piece of a text
 * - "#": the length of a long byte array, which is sent before the text
 * - "*": a piece of a byte array
 * - "<": confirms a piece
 */
import type { Base64 } from './codec';

const PIECE_LENGTH = 64 * 1024;
/** How many bytes fit into one piece after they are converted to base64. */
const PIECE_BYTES = (PIECE_LENGTH / 4) * 3;
const PIECES_UNDER_WAY = 8;

interface Message {
  text: string;
  longBytes: Uint8Array[];
}

interface Incoming {
  texts: string[];
  longBytes: Uint8Array[];
  /** How many bytes of the newest array in `longBytes` have arrived. */
  filled: number;
}

export class Pieces {
  private lastId = 0;
  private readonly incoming = new Map<string, Incoming>();
  private readonly outgoing = new Map<string, { frames: Iterator<string>; queue?: string }>();
  /** For each queue, the messages that wait until a long message has been sent. */
  private readonly queues = new Map<string, Message[]>();

  constructor(
    private readonly sendFrame: (frame: string) => void,
    private readonly receiveMessage: (message: Message) => void,
    private readonly base64: Base64,
  ) {}

  /** Sends a message. The caller must not change its byte arrays afterwards. */
  send(message: Message, queue?: string): void {
    const waiting = queue && this.queues.get(queue);
    if (waiting) {
      waiting.push(message);
      return;
    }
    if (message.text.length <= PIECE_LENGTH && message.longBytes.length === 0) {
      this.sendFrame(`=${message.text}`);
      return;
    }
    const id = String(++this.lastId);
    this.outgoing.set(id, { frames: this.cutFrames(id, message), queue });
    if (queue) this.queues.set(queue, []);
    for (let count = 0; count < PIECES_UNDER_WAY; count++) this.sendNext(id);
  }

  receive(frame: string): void {
    const sign = frame[0];
    if (sign === '=') {
      this.receiveMessage({ text: frame.slice(1), longBytes: [] });
      return;
    }
    if (sign === '<') {
      this.sendNext(frame.slice(1));
      return;
    }
    const idEnd = frame.indexOf(':');
    const id = frame.slice(1, idEnd);
    const incoming = this.incoming.get(id) ?? { texts: [], longBytes: [], filled: 0 };
    this.incoming.set(id, incoming);
    this.addPiece(incoming, sign, frame.slice(idEnd + 1));
    if (sign === '.') {
      this.incoming.delete(id);
      this.receiveMessage({ text: incoming.texts.join(''), longBytes: incoming.longBytes });
    } else {
      this.sendFrame(`<${id}`);
    }
  }

  private addPiece(incoming: Incoming, sign: string, piece: string): void {
    if (sign === '#') {
      incoming.longBytes.push(new Uint8Array(Number(piece)));
      incoming.filled = 0;
    } else if (sign === '*') {
      const bytes = this.base64.decode(piece);
      incoming.longBytes.at(-1)?.set(bytes, incoming.filled);
      incoming.filled += bytes.length;
    } else {
      incoming.texts.push(piece);
    }
  }

  private sendNext(id: string): void {
    const text = this.outgoing.get(id);
    if (!text) return;
    const frame = text.frames.next().value;
    this.sendFrame(frame);
    if (frame[0] !== '.') return;
    this.outgoing.delete(id);
    if (text.queue) this.release(text.queue);
  }

  private release(queue: string): void {
    const waiting = this.queues.get(queue) ?? [];
    this.queues.delete(queue);
    for (const message of waiting) this.send(message, queue);
  }

  private *cutFrames(id: string, { text, longBytes }: Message): Generator<string> {
    for (const bytes of longBytes) {
      yield `#${id}:${bytes.length}`;
      for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
        yield `*${id}:${this.base64.encode(bytes.subarray(start, start + PIECE_BYTES))}`;
      }
    }
    for (let start = 0; start < text.length; ) {
      let end = Math.min(start + PIECE_LENGTH, text.length);
      // Don't split a surrogate pair: half of one cannot be converted to UTF-8.
      if (end < text.length && isHighSurrogate(text.charCodeAt(end - 1))) end--;
      yield `${end === text.length ? '.' : '+'}${id}:${text.slice(start, end)}`;
      start = end;
    }
  }
}

function isHighSurrogate(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdbff;
}
