/** The main process's end of the channel to the page of one window. */
import type { Protocol } from 'devtools-protocol';
import type { Codec } from './codec';
import { createCodec } from './codec';
import type { Session } from './connection';
import { PageGoneError } from './errors';
import { Peer, type PeerOptions } from './peer';
import { RECEIVER, SENDER } from './start_record';

type Context = Protocol.Runtime.ExecutionContextDescription;

export const codec: Codec = createCodec({
  encode: bytes => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  // Small buffers are parts of a shared one; a copy stands alone and is a plain Uint8Array.
  decode: text => new Uint8Array(Buffer.from(text, 'base64')),
});

type ChannelOptions = Pick<PeerOptions, 'findHandler' | 'findListeners'> & {
  origin: string;
  frameId: string;
  /** A page was loaded, and its first script has not run yet. */
  onLoad: () => void;
};

/** One load of a page: whatever was asked by or of it ends with it. */
type Load = {
  contextId: number;
  peer: Peer;
  end: AbortController;
  /** The page listens as soon as it speaks; until then its messages wait. */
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
    // The one place where messages come in: only the window's own page, as it is loaded now.
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== SENDER || executionContextId !== this.load?.contextId) return;
      this.load.startSending();
      this.load.peer.receiveFrame(payload);
    });
    session.sendIfOpen('Runtime.enable');
    session.sendIfOpen('Runtime.addBinding', { name: SENDER });
  }

  /** Aborted when the page that is there now goes away. */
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
    const reason = new PageGoneError('The page was closed or loaded anew');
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
    // Frames are JSON, so control characters are escaped already and single quotes are rare.
    const literal = `'${frame.replace(/[\\']/g, '\\$&')}'`;
    const expression = `${RECEIVER}(${literal})`;
    this.session.sendIfOpen('Runtime.evaluate', { expression, uniqueContextId, silent: true });
  }
}
