/**
 * Cuts long texts into pieces, so that short messages pass between them; those of the same queue
 * wait until it is on its way. Each frame begins with a sign: "=" a whole text, "+" a piece, "." the
 * last piece, "<" a piece has arrived. The lengths are the fastest that were measured: the browser
 * handles long messages much slower than many short ones.
 */
const PIECE_LENGTH = 64 * 1024;
const PIECES_UNDER_WAY = 8;

export class Pieces {
  private lastId = 0;
  private readonly incoming = new Map<string, string[]>();
  private readonly outgoing = new Map<string, { frames: Iterator<string>; queue?: string }>();
  /** What waits behind a long text, by queue. */
  private readonly queues = new Map<string, string[]>();

  constructor(
    private readonly sendFrame: (frame: string) => void,
    private readonly receiveText: (text: string) => void,
  ) {}

  send(text: string, queue?: string): void {
    const waiting = queue && this.queues.get(queue);
    if (waiting) {
      waiting.push(text);
      return;
    }
    if (text.length <= PIECE_LENGTH) {
      this.sendFrame(`=${text}`);
      return;
    }
    const id = String(++this.lastId);
    this.outgoing.set(id, { frames: cutFrames(id, text), queue });
    if (queue) this.queues.set(queue, []);
    for (let count = 0; count < PIECES_UNDER_WAY; count++) this.sendNext(id);
  }

  receive(frame: string): void {
    const sign = frame[0];
    if (sign === '=') {
      this.receiveText(frame.slice(1));
      return;
    }
    if (sign === '<') {
      this.sendNext(frame.slice(1));
      return;
    }
    const idEnd = frame.indexOf(':');
    const id = frame.slice(1, idEnd);
    const pieces = this.incoming.get(id) ?? [];
    pieces.push(frame.slice(idEnd + 1));
    if (sign === '.') {
      this.incoming.delete(id);
      this.receiveText(pieces.join(''));
    } else {
      this.incoming.set(id, pieces);
      this.sendFrame(`<${id}`);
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
    for (const text of waiting) this.send(text, queue);
  }
}

function* cutFrames(id: string, text: string): Generator<string> {
  for (let start = 0; start < text.length; ) {
    let end = Math.min(start + PIECE_LENGTH, text.length);
    // Half a surrogate pair would not survive the way as UTF-8.
    if (end < text.length && isHighSurrogate(text.charCodeAt(end - 1))) end--;
    yield `${end === text.length ? '.' : '+'}${id}:${text.slice(start, end)}`;
    start = end;
  }
}

function isHighSurrogate(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdbff;
}
