/*
 * Shows the members of a group and, for admins, removes the selected ones. The selection is kept
 * here and edited by `MemberList`, while members, admins and the pending state come from the store
 * and can change while the dialog is open. What is sent is therefore worked out anew on each
 * render from the selection and the current members. `VessaSearchInput` and `MemberList` are
 * connected only through `SEARCH_TYPE`.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import type { DialogOptions } from '../../../shared/dialogs';
import { PubKey } from '../../../shared/pub_key';
import { useGroupAdmins, useWeAreAdmin } from '../../../store/conversations/group_hooks';
import { updateGroupMembersModal } from '../../../store/dialogs/slice';
import { currentDeviceGroupMembersChange } from '../../../store/groups/changes';
import { useLibGroupMembers, useMemberGroupChangePending } from '../../../store/groups/selectors';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal, WrapperModalWidth } from '../../../ui/dialog/VessaWrapperModal';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { useSet } from '../../common/hooks/use_set';
import { VessaSearchInput } from '../../common/search/VessaSearchInput';
import { TesterToggle } from '../TesterToggle';
import { MemberList, SEARCH_TYPE } from './MemberList';

/** Lists the members of a group and the state of their invitations. Admins can remove members. */
export default function UpdateGroupMembersDialog({
  conversationId,
}: DialogOptions['groupMembersModal']) {
  // Besides stopping other conversations, this check narrows the type of the id to a group key,
  // which `MemberList` and the change below require.
  if (!PubKey.is03Pubkey(conversationId)) throw new Error('only groups have members to show');
  const dispatch = useAppDispatch();
  const weAreAdmin = useWeAreAdmin(conversationId);
  const members = useLibGroupMembers(conversationId);
  const admins = useGroupAdmins(conversationId);
  const isPending = useMemberGroupChangePending();
  const { uniqueValues: selected, addTo, removeFrom } = useSet<string>();
  // Takes effect only with the next removal, to which it is passed along. Only admins see the
  // switch, so it stays false for others.
  const [alsoRemoveMessages, setAlsoRemoveMessages] = useState(false);
  // Another admin may have removed or promoted a selected member in the meantime.
  const canBeRemoved = (id: string) => members.includes(id) && !admins.includes(id);
  // If A and B are selected and B is promoted meanwhile, only A is left here. If nobody is left,
  // the "Remove" button is disabled. The second filter keeps ids that start with 05 and gives the
  // list the type that the change needs.
  const toRemove = selected.filter(canBeRemoved).filter(PubKey.is05Pubkey);
  const close = () => dispatch(updateGroupMembersModal(null));
  // The dialog stays open during the removal: the buttons are disabled and the spinner turns while
  // it is pending. The selection need not be emptied afterwards, because ids that are no longer
  // members drop out of `toRemove`.
  const remove = () =>
    dispatch(
      currentDeviceGroupMembersChange({
        groupPk: conversationId,
        addMembersWithHistory: [],
        addMembersWithoutHistory: [],
        removeMembers: toRemove,
        alsoRemoveMessages,
      }),
    );
  return (
    <VessaWrapperModal
      modalId="groupMembersModal"
      headerChildren={
        <ModalBasicHeader title={tr(weAreAdmin ? 'manageMembers' : 'groupMembers')} />
      }
      onClose={close}
      $contentMinWidth={WrapperModalWidth.wide}
      $contentMaxWidth={WrapperModalWidth.wide}
      $flexGap="var(--margins-sm)"
      buttonChildren={
        <ModalActions>
          {weAreAdmin && (
            <ModalAction
              text={tr('remove')}
              isDanger
              disabled={isPending || toRemove.length === 0}
              dataTestId="vessa-confirm-ok-button"
              onClick={remove}
            />
          )}
          <ModalAction
            text={tr('cancel')}
            disabled={isPending}
            dataTestId="vessa-confirm-cancel-button"
            onClick={close}
          />
        </ModalActions>
      }
    >
      {weAreAdmin && (
        <TesterToggle
          label="Also remove messages:"
          active={alsoRemoveMessages}
          onToggle={() => setAlsoRemoveMessages(!alsoRemoveMessages)}
        />
      )}
      <VessaSearchInput searchType={SEARCH_TYPE} />
      <MemberList
        convoId={conversationId}
        selectedMembers={selected}
        onSelect={addTo}
        onUnselect={removeFrom}
      />
      <VessaSpinner $loading={isPending} $height="30px" />
    </VessaWrapperModal>
  );
}
