import { log } from '../../util/logger';
import type { VessaProfileChanges } from '../profiles/profile_changes';
import { ProfileManager } from '../profiles/profile_manager';

/** Never throws: an invalid profile must not cost the message that it came with. */
export async function applyProfile(build: () => VessaProfileChanges | null): Promise<void> {
  try {
    const change = build();
    if (change) await ProfileManager.updateProfileOfContact(change);
  } catch (error) {
    log.warn('the profile that came with a message cannot be taken over:', error);
  }
}
