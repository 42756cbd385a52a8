/*
 * Draws a modal in which an admin ticks entries in the community's admin list and confirms to have
 * them removed. The store supplies the list and our own rights, while the ticks live in a local
 * set that the list items change through addTo and removeFrom. Confirming turns the ticked ids
 * into keys and hands them to removeAdmins inside run, whose isRunning flag shows the spinner and
 * disables both buttons. If we may no longer remove admins, the next render draws nothing and the
 * modal is closed.
 */
import { tr } from '../../../localization/locale_tools';
import type { DialogOptions } from '../../../shared/dialogs';
import { PubKey } from '../../../shared/pub_key';
import { useGroupAdmins, useWeAreAdmin } from '../../../store/conversations/group_hooks';
import { useIsPublic } from '../../../store/conversations/hooks';
import { updateRemoveModeratorsModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalDescription } from '../../../ui/dialog/parts';
import { StyledContactListInModal } from '../../../ui/dialog/StyledContactListInModal';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { removeAdmins } from '../../actions/communities/change_admins';
import { useCloseWhenLost } from '../../common/hooks/use_close_when_lost';
import { useSet } from '../../common/hooks/use_set';
import { MemberListItem } from '../../common/MemberListItem';
import { useRequest } from '../use_request';

/** Removes admins of a community. Closes when we are no longer an admin ourselves. */
export default function RemoveModeratorsDialog({
  conversationId,
}: DialogOptions['removeModeratorsModal']) {
  const dispatch = useAppDispatch();
  const isPublic = useIsPublic(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  const admins = useGroupAdmins(conversationId);
  const { uniqueValues: selected, addTo, removeFrom } = useSet<string>();
  const { isRunning, run } = useRequest();
  // Both must hold, so an admin of a group that isn't public gets nothing drawn here.
  const mayRemove = isPublic && weAreAdmin;
  // Stays above the early return, because React needs the same hooks in the same order at each
  // render, and mayRemove can change while the dialog is open.
  useCloseWhenLost('removeModeratorsModal', !mayRemove);
  if (!mayRemove) return null;

  const close = () => dispatch(updateRemoveModeratorsModal(null));
  const remove = () => {
    // Ids that give no key are dropped, because flatMap flattens an empty array to nothing: three
    // ids of which one gives no key leave two people.
    const people = selected.flatMap(id => PubKey.from(id) ?? []);
    // The button is disabled while nothing is ticked, but ticked ids may still give no key, so the
    // count is checked again here.
    if (people.length > 0) void run(() => removeAdmins(conversationId, people), close);
  };
  return (
    <VessaWrapperModal
      modalId="removeModeratorsModal"
      headerChildren={<ModalBasicHeader title={tr('adminRemove')} />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={tr('remove')}
            isDanger
            disabled={isRunning || selected.length === 0}
            dataTestId="remove-admins-confirm-button"
            onClick={remove}
          />
          <ModalAction text={tr('cancel')} disabled={isRunning} onClick={close} />
        </ModalActions>
      }
    >
      {admins.length > 0 ? (
        <StyledContactListInModal ids={admins}>
          {id => (
            <MemberListItem
              pubkey={id}
              isSelected={selected.includes(id)}
              onSelect={addTo}
              onUnselect={removeFrom}
              disableBg
              conversationId={conversationId}
            />
          )}
        </StyledContactListInModal>
      ) : (
        <ModalDescription localizerProps={{ token: 'adminRemoveCommunityNone' }} />
      )}
      <VessaSpinner $loading={isRunning} $height="30px" />
    </VessaWrapperModal>
  );
}
