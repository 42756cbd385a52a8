/** Ends a device in the middle of what it does. */
import { channels } from '../../data/channels';

const READS = /^(get|find|fetch|search|has|filter|read)/;
/** They come at any time, and say nothing about how far a device is. */
const BACKGROUND = /LastHash|SeenMessage|Snode|GuardNode/;

let writesLeft = Number.POSITIVE_INFINITY;

export const suddenEndActions = {
  /** As when the power fails just before the database gets its next write but so many. */
  async dieAfterWrites(count: number) {
    writesLeft = count;
  },
  async stayAlive() {
    writesLeft = Number.POSITIVE_INFINITY;
  },
};

export function watchWrites(): void {
  for (const [name, run] of Object.entries(channels)) {
    if (READS.test(name) || BACKGROUND.test(name)) continue;
    const watched = (...args: never[]) => {
      if (--writesLeft < 0) process.kill(process.pid, 'SIGKILL');
      return (run as (...args: never[]) => Promise<unknown>)(...args);
    };
    Object.assign(channels, { [name]: watched });
  }
}
