/** The page's side of the channel to the main process. */
import { createCodec } from '../channel/codec';
import { Handlers } from '../channel/handlers';
import { OWN_PREFIX, type OwnContract, type PageSetup } from '../channel/own_contract';
import { Peer } from '../channel/peer';
import { START_RECORD_ID } from '../channel/start_record';

declare global {
  var sendToMainProcess: (frame: string) => void;
  var receiveFromMainProcess: (frame: string) => void;
  interface Uint8Array {
    toBase64(): string;
  }
  interface Uint8ArrayConstructor {
    fromBase64(text: string): Uint8Array<ArrayBuffer>;
  }
}

/**
 * Frames are strings, so bytes cross the channel as base64 text.
 */
const codec = createCodec({
  encode: bytes => bytes.toBase64(),
  decode: text => Uint8Array.fromBase64(text),
});

/**
 * Runs on import, so a page without the record fails here. The pair holds the runtime's own setup
 * first, then the application's record, which stays `unknown` until `connectPage` casts it.
 */
export const [setup, applicationRecord] = codec.decode(takeStartRecord()) as [PageSetup, unknown];

export const applicationHandlers = new Handlers<object, object, []>();
export const ownHandlers = new Handlers<OwnContract['mainCalls'], OwnContract['mainNotices'], []>();

/**
 * The prefix decides alone: a handler that the application adds under such a name is not found,
 * since the lookup goes to `ownHandlers`.
 */
const findHandlers = (name: string) =>
  name.startsWith(OWN_PREFIX) ? ownHandlers : applicationHandlers;

export const peer = new Peer({
  codec,
  sendFrame: sendToMainProcess,
  findHandler: name => findHandlers(name).findHandler(name),
  findListeners: name => findHandlers(name).findListeners(name),
  reportError,
  ready: waitForScripts(),
});

globalThis.receiveFromMainProcess = frame => peer.receiveFrame(frame);

function takeStartRecord(): string {
  const element = document.getElementById(START_RECORD_ID);
  // An empty element counts as missing too.
  if (!element?.textContent) throw new Error('This page was not opened by the runtime');
  // A detached element keeps its text, so the next line can still read it. A second call would
  // throw.
  element.remove();
  return element.textContent;
}

/**
 * Resolves when the page has loaded and added its handlers. Messages from the main process wait until then.
 */
function waitForScripts(): Promise<void> {
  // Module scripts usually run in the state `interactive`, before DOMContentLoaded, when later
  // scripts may still have handlers to add.
  if (document.readyState === 'complete') return Promise.resolve();
  return new Promise(resolve => {
    document.addEventListener('DOMContentLoaded', () => resolve());
  });
}
