import { log } from '../../util/logger';
import type { VessaProfileChanges } from '../profiles/profile_changes';
import { ProfileManager } from '../profiles/profile_manager';

/** A profile comes along with something else, which is not to be lost for it. */
export async function applyProfile(change: VessaProfileChanges | null): Promise<void> {
  if (!change) return;
  try {
    await ProfileManager.updateProfileOfContact(change);
  } catch (error) {
    log.warn('the profile that came with a message cannot be taken over:', error);
  }
}
