import { log } from '../../util/logger';
import type { VessaProfileChanges } from '../profiles/profile_changes';
import { ProfileManager } from '../profiles/profile_manager';

/**
 * Saves the profile that came with a message. Never throws, so that an invalid profile does not prevent the
 * message from being stored.
 */
export async function applyProfile(build: () => VessaProfileChanges | null): Promise<void> {
  try {
    const change = build();
    if (change) await ProfileManager.updateProfileOfContact(change);
  } catch (error) {
    log.warn('could not save the profile that came with a message:', error);
  }
}
