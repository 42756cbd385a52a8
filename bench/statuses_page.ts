/** The part of the status benchmark that runs in the main window. */
import '../tests/inbox_page';
import { postImage } from '../ts/messaging/statuses/post';

const SIDE = 3000;

let photo: Blob;
let longestMs = 0;
let lastTurn: number | undefined;

/** Schedules one task after another. The longest time between two is how long the page was blocked. */
function watchTurns(): void {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    if (lastTurn === undefined) return;
    const now = performance.now();
    longestMs = Math.max(longestMs, now - lastTurn);
    lastTurn = now;
    setTimeout(() => port2.postMessage(undefined), 1);
  };
  port2.postMessage(undefined);
}

const statuses = {
  async addContacts(count: number): Promise<string[]> {
    const ids: string[] = [];
    while (ids.length < count) ids.push(await window.inbox.addFriend(`Contact ${ids.length}`));
    return ids;
  },
  /** Draws the photo. Call it before the measurement, because drawing blocks the page, too. */
  async drawPhoto(): Promise<void> {
    const canvas = new OffscreenCanvas(SIDE, SIDE);
    const context = canvas.getContext('2d')!;
    for (let x = 0; x < SIDE; x += 10) {
      context.fillStyle = `hsl(${x} 80% 50%)`;
      context.fillRect(x, x / 2, SIDE, 40);
    }
    photo = await canvas.convertToBlob();
  },
  postPhoto: (): Promise<boolean> => postImage(photo, 'To everybody'),
  startWatching(): void {
    longestMs = 0;
    lastTurn = performance.now();
    watchTurns();
  },
  /** Returns the longest time that the page was blocked, in milliseconds. */
  stopWatching(): number {
    lastTurn = undefined;
    return longestMs;
  },
};

declare global {
  interface Window {
    benchStatuses: typeof statuses;
  }
}

window.benchStatuses = statuses;
