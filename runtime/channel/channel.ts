/** The main process's end of the channel to the page of one window. */
import type { Protocol } from 'devtools-protocol';
import type { Session } from '../browser/connection';
import type { Codec } from './codec';
import { createCodec } from './codec';
import { PageGoneError } from './errors';
import { Peer, type PeerOptions } from './peer';
import { RECEIVER, SENDER } from './start_record';

type Context = Protocol.Runtime.ExecutionContextDescription;

export const codec: Codec = createCodec({
  encode: bytes => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  // Copy the bytes, because Node.js stores small buffers together in a larger one. Without a copy, the
  // property `buffer` of the result would contain other data as well.
  decode: text => new Uint8Array(Buffer.from(text, 'base64')),
});

type ChannelOptions = Pick<PeerOptions, 'findHandler' | 'findListeners'> & {
  origin: string;
  frameId: string;
  /** Called when the window begins to load a page, before its first script runs. */
  onLoad: () => void;
};

/**
 * The channel's state for one load of a page. When the page is closed or reloaded, its open calls are
 * rejected.
 */
type Load = {
  contextId: number;
  peer: Peer;
  end: AbortController;
  /**
   * Call it when the first message of the page arrives, which shows that the page is listening. Messages to
   * the page wait until then.
   */
  startSending: () => void;
};

export class Channel {
  private load: Load | undefined;

  constructor(
    private readonly session: Session,
    private readonly options: ChannelOptions,
  ) {
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (this.isOurPage(context)) this.startLoad(context);
    });
    // Ignore messages from frames, and from a page that was shown before a reload.
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== SENDER || executionContextId !== this.load?.contextId) return;
      this.load.startSending();
      this.load.peer.receiveFrame(payload);
    });
    session.sendIfOpen('Runtime.enable');
    session.sendIfOpen('Runtime.addBinding', { name: SENDER });
  }

  /** Aborts when the current page is closed, reloaded or crashes. */
  get loadSignal(): AbortSignal {
    return this.load?.end.signal ?? AbortSignal.abort(new PageGoneError('There is no page'));
  }

  get hasPage(): boolean {
    return this.load !== undefined;
  }

  async call(name: string, args: unknown[]): Promise<unknown> {
    if (!this.load) throw new PageGoneError('There is no page');
    return this.load.peer.call(name, args);
  }

  notify(name: string, args: unknown[]): void {
    this.load?.peer.notify(name, args);
  }

  endLoad(): void {
    const reason = new PageGoneError('The page was closed or reloaded');
    this.load?.peer.close(reason);
    this.load?.end.abort(reason);
    this.load = undefined;
  }

  private isOurPage({ origin, auxData }: Context): boolean {
    const { origin: ourOrigin, frameId } = this.options;
    return origin === ourOrigin && auxData.frameId === frameId && auxData.isDefault;
  }

  private startLoad({ id, uniqueId }: Context): void {
    this.endLoad();
    const { findHandler, findListeners } = this.options;
    let waiting: string[] | undefined = [];
    const sendFrame = (frame: string) => {
      if (waiting) waiting.push(frame);
      else this.sendFrame(uniqueId, frame);
    };
    const startSending = () => {
      const frames = waiting ?? [];
      waiting = undefined;
      frames.forEach(sendFrame);
    };
    const peer = new Peer({ codec, sendFrame, findHandler, findListeners });
    this.load = { contextId: id, peer, end: new AbortController(), startSending };
    this.options.onLoad();
  }

  private sendFrame(uniqueContextId: string, frame: string): void {
    // Write the frame as a JavaScript string in single quotes. In double quotes, every double quote of its
    // JSON would have to be escaped. It contains no line breaks.
    const literal = `'${frame.replace(/[\\']/g, '\\$&')}'`;
    const expression = `${RECEIVER}(${literal})`;
    this.session.sendIfOpen('Runtime.evaluate', { expression, uniqueContextId, silent: true });
  }
}
