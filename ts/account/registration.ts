import { Storage } from '../data/storage';

const DONE_ITEM = 'chromiumRegistrationDone';
const EVER_DONE_ITEM = 'chromiumRegistrationDoneEver';

/** The stored value that means "done". Existing databases contain it, so it can't change. */
const MARK = '';

const isMarked = (item: string) => Storage.get(item) === MARK;

/** Stores whether this computer has an account. */
export const Registration = {
  isDone: () => isMarked(DONE_ITEM),
  everDone: () => isMarked(EVER_DONE_ITEM) || isMarked(DONE_ITEM),
  markDone: async () => {
    await Storage.put(EVER_DONE_ITEM, MARK);
    await Storage.put(DONE_ITEM, MARK);
  },
  remove: () => Storage.remove(DONE_ITEM),
};
