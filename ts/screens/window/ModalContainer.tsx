import { memo, useCallback, useEffect } from 'react';
import type { ModalSlotId } from '../../shared/dialogs';
import { ToastUtils } from '../../shared/notices';
import { closeModal } from '../../store/dialogs/slice';
import { getUserGroup } from '../../store/groups/user_groups';
import { useAppDispatch, useAppSelector } from '../../store/hooks';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { DrawLater, type LaterComponent } from '../../ui/loading/load_later';
import { useCloseWhenLost } from '../common/hooks/use_close_when_lost';
import { DIALOGS, DRAWN_SLOTS, type DrawnSlot, loadDialogs } from './dialogs';

/** Dialogs that also work without a conversation. */
const NEEDS_NO_CONVERSATION: ModalSlotId[] = ['userProfileModal'];

/** Dialogs about a group. They close when the group is deleted or when we are removed from it. */
const NEEDS_MEMBERSHIP: ModalSlotId[] = [
  'editProfilePictureModal',
  'groupMembersModal',
  'inviteContactModal',
  'updateConversationDetailsModal',
];

/** Draws all dialogs that are open. */
export function ModalContainer() {
  useEffect(() => void loadDialogs(), []);
  const modals = useAppSelector(state => state.modals);
  return DRAWN_SLOTS.map(
    slot => modals[slot] && <OpenDialog key={slot} slot={slot} options={modals[slot]} />,
  );
}

interface OpenDialogProps {
  slot: DrawnSlot;
  options: object;
}

const OpenDialog = memo(function OpenDialog({ slot, options }: OpenDialogProps) {
  const dispatch = useAppDispatch();
  const dialog = DIALOGS[slot] as LaterComponent<object>;
  const isLost = useHasLostConversation(slot, options);
  useCloseWhenLost(slot, isLost);
  const close = useCallback(() => dispatch(closeModal(slot)), [dispatch, slot]);
  if (isLost) return null;
  return (
    <ErrorBoundary
      name={slot}
      onError={() => {
        close();
        ToastUtils.pushGenericError();
      }}
    >
      <DrawLater component={dialog} options={options} onEscape={close} />
    </ErrorBoundary>
  );
});

/**
 * Returns true if the dialog's conversation no longer exists, or if we have left the group. Both can happen
 * while the dialog is open, through another device of ours.
 */
function useHasLostConversation(slot: ModalSlotId, options: object): boolean {
  const id = 'conversationId' in options ? (options.conversationId as string) : undefined;
  return useAppSelector(state => {
    if (id === undefined || NEEDS_NO_CONVERSATION.includes(slot)) return false;
    if (!state.conversations.conversationLookup.get(id)) return true;
    const group = getUserGroup(state, id);
    return NEEDS_MEMBERSHIP.includes(slot) && Boolean(group?.kicked || group?.destroyed);
  });
}
