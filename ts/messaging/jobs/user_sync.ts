import { stillToCome } from '../still_to_come';

export const UserSync = {
  /** Pushes what has changed in our configuration. */
  async queueNewJobIfNeeded(): Promise<void> {
    stillToCome('the push of our configuration');
  },
};
