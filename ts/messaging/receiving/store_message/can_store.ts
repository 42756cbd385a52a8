import { createOrUpdateItem, removeItemById } from '../../../data/items';
import { log } from '../../../util/logger';

/** The size of the item that `canStore` writes. Normal messages are smaller. */
const TRIAL_SIZE = 50_000;
const TRIAL_ITEM = 'trialOfStoring';

/**
 * Returns false if the database is full or locked. If a message could not be stored although this returns
 * true, the message itself was the cause.
 */
export async function canStore(): Promise<boolean> {
  try {
    await createOrUpdateItem({ id: TRIAL_ITEM, value: '.'.repeat(TRIAL_SIZE) });
    await removeItemById(TRIAL_ITEM);
    return true;
  } catch (error) {
    log.warn('the database cannot store messages:', error);
    return false;
  }
}
