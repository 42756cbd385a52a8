import { Storage } from '../data/storage';

const DONE_ITEM = 'chromiumRegistrationDone';
const EVER_DONE_ITEM = 'chromiumRegistrationDoneEver';

/** An empty text marks a registration as done; every database says it so. */
const MARK = '';

const isMarked = (item: string) => Storage.get(item) === MARK;

/** Whether this computer has an account. */
export const Registration = {
  isDone: () => isMarked(DONE_ITEM),
  everDone: () => isMarked(EVER_DONE_ITEM) || isMarked(DONE_ITEM),
  markDone: async () => {
    await Storage.put(EVER_DONE_ITEM, MARK);
    await Storage.put(DONE_ITEM, MARK);
  },
  remove: () => Storage.remove(DONE_ITEM),
};
