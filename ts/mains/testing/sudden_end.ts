/** Kills a device in the middle of an action. */
import { channels } from '../../data/channels';

const READS = /^(get|find|fetch|search|has|filter|read)/;
/** Database operations that write at random times, so they are not counted. */
const BACKGROUND = /LastHash|SeenMessage|Snode|GuardNode/;

let writesLeft = Number.POSITIVE_INFINITY;

export const suddenEndActions = {
  /** Lets the device write to the database `count` more times, and kills it right before the next write. */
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
