import { ProfileManager } from '../../../messaging/profiles/profile_manager';
import { PubKey } from '../../../shared/pub_key';
import { roomDetailsChange } from '../../../store/communities/changes';
import { updateConversationDetailsModal } from '../../../store/dialogs/slice';
import { currentDeviceGroupNameChange } from '../../../store/groups/changes';
import { useAppDispatch } from '../../../store/hooks';
import { EmptyDisplayNameError } from '../../../util/errors';
import { log } from '../../../util/logger';
import { trimWhitespace } from '../../../util/string';
import { runAction } from '../../actions/run_action';
import type { PartDetail } from './field_errors';

/**
 * Saves our own name and closes the dialog. For groups and communities it only starts the change, which closes
 * the dialog when it has succeeded. Pass only the texts that the user has changed.
 */
export function useSaveDetails(conversationId: string, part: PartDetail) {
  const dispatch = useAppDispatch();
  return (newName?: string, newDescription?: string): void => {
    if (part === 'profile') {
      const name = readName(newName ?? '');
      if (!name) return;
      void runAction(() => ProfileManager.updateOurProfileDisplayName(name));
      dispatch(updateConversationDetailsModal(null));
    } else if (part === 'community') {
      void dispatch(roomDetailsChange({ conversationId, newName, newDescription }));
    } else if (PubKey.is03Pubkey(conversationId)) {
      const change = { groupPk: conversationId, newName, newDescription };
      void dispatch(currentDeviceGroupNameChange(change));
    } else throw new Error('Only 03-group are supported here');
  };
}

/** Returns the typed name, or undefined if it has no visible characters. */
function readName(typed: string): string | undefined {
  try {
    return sanitizeDisplayNameOrToast(typed);
  } catch (error) {
    log.warn('our name was not changed:', error);
    return undefined;
  }
}

/** Returns the name without surrounding blanks. Throws `EmptyDisplayNameError` if nothing is left. */
function sanitizeDisplayNameOrToast(displayName: string): string {
  const name = trimWhitespace(displayName);
  if (!name) throw new EmptyDisplayNameError();
  return name;
}
