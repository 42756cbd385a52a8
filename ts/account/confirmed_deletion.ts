/**
 * Stores that the user has confirmed the deletion of the account, so that the next start goes on with it if the
 * application ends before it has begun.
 */
import { Storage } from '../data/storage';
import type { DeletionMode } from '../shared/dialogs';
import { tell } from '../shared/events';
import { log } from '../util/logger';

const ITEM = 'confirmedDeletion';

/** Never rejects: on a full disk, the account has to be deleted all the same. */
export async function noteConfirmedDeletion(mode: DeletionMode): Promise<void> {
  await Storage.put(ITEM, mode).catch(error =>
    log.warn('could not store that the account is being deleted:', error),
  );
}

/** Call it when the user cancels the deletion in a later question. */
export const forgetConfirmedDeletion = (): Promise<void> => Storage.remove(ITEM);

/** Opens the dialog that goes on with the deletion, if one was interrupted. */
export function resumeConfirmedDeletion(): void {
  const resumed = Storage.get<DeletionMode>(ITEM);
  if (resumed) tell('dialogToOpen', { name: 'deleteAccountModal', options: { resumed } });
}
