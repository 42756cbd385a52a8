/*
 * Lets the user choose contacts and invites them to a group or community. The chosen ids are kept
 * in a set and filtered against current members and blocked contacts on each render; the button
 * and the Enter key both pass the result to `invite`. For a community the invitations are sent in
 * the background and the choice is emptied. For a group one change of its members is started, and
 * the dialog gives way to the list of members.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { OpenGroupUtils } from '../../../messaging/communities/addresses';
import { BlockedNumberController } from '../../../messaging/conversations/blocked_contacts';
import type { DialogOptions } from '../../../shared/dialogs';
import { PubKey } from '../../../shared/pub_key';
import { useSortedGroupMembers } from '../../../store/conversations/group_hooks';
import { useSelectedIsGroupV2 } from '../../../store/conversations/selected';
import { updateGroupMembersModal, updateInviteContactModal } from '../../../store/dialogs/slice';
import { currentDeviceGroupMembersChange } from '../../../store/groups/changes';
import { useAppDispatch } from '../../../store/hooks';
import { useContactsToInviteTo } from '../../../store/search/contacts_to_invite';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { StyledContactListInModal } from '../../../ui/dialog/StyledContactListInModal';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { SpacerLG } from '../../../ui/layout/Spacer';
import { runAction } from '../../actions/run_action';
import { useSet } from '../../common/hooks/use_set';
import { useEnterKey } from '../../common/keyboard/use_enter_key';
import { MemberListItem } from '../../common/MemberListItem';
import { NoContacts, NothingFound } from '../../common/search/nobody';
import { VessaSearchInput } from '../../common/search/VessaSearchInput';
import { TesterToggle } from '../TesterToggle';
import { submitForOpenGroup } from './submit_for_open_group';

/** Invites contacts to a group or community. For a community the dialog stays open for more invitations. */
export default function InviteContactsDialog({
  conversationId,
}: DialogOptions['inviteContactModal']) {
  // After this check an id that isn't a group key must be a community, which `invite` relies on
  // when it tells the two apart.
  if (!OpenGroupUtils.isOpenGroupV2(conversationId) && !PubKey.is03Pubkey(conversationId)) {
    throw new Error('only groups and communities have room for more people');
  }
  const dispatch = useAppDispatch();
  const isInGroup = useSelectedIsGroupV2();
  // The search type must be the same as that of the search field below, or typing there would not
  // affect these contacts.
  const { contactsToInvite, isSearch } = useContactsToInviteTo('invite-contact-to', conversationId);
  const { uniqueValues: chosen, addTo, removeFrom, empty } = useSet<string>();
  const members = useSortedGroupMembers(conversationId);
  // Another device may have added a selected contact to the group in the meantime, or blocked them.
  const isWanted = (id: string) => !members.includes(id) && !BlockedNumberController.isBlocked(id);
  // If A and B were chosen and B has joined in the meantime, only A is invited. B stays in
  // `chosen` but is no longer shown as selected.
  const selected = chosen.filter(isWanted);
  const [shareHistory, setShareHistory] = useState(false);
  const close = () => dispatch(updateInviteContactModal(null));

  const invite = () => {
    // Nothing to invite means that the user is done. This is also how Enter closes the dialog
    // after an invitation to a community, which leaves the selection empty.
    if (selected.length === 0) {
      close();
      return;
    }
    if (!PubKey.is03Pubkey(conversationId)) {
      // The dialog doesn't wait for the result. `selected` is passed before the set is emptied,
      // and emptying it at once prevents a second Enter from inviting the same people again.
      void runAction(() => submitForOpenGroup(conversationId, selected));
      empty();
      return;
    }
    // Only ids that start with 05 can be added to a group; the filter also gives the list the type
    // that the change expects.
    const people = selected.filter(PubKey.is05Pubkey);
    // Each person goes into exactly one of the two lists. With A and B selected and the history
    // shared, the first is [A, B] and the second is empty; otherwise it is the other way round.
    void dispatch(
      currentDeviceGroupMembersChange({
        groupPk: conversationId,
        addMembersWithHistory: shareHistory ? people : [],
        addMembersWithoutHistory: shareHistory ? [] : people,
        removeMembers: [],
        alsoRemoveMessages: false,
      }),
    );
    // The change may still be running here. The list of members that opens next has its own
    // spinner for that.
    close();
    // Open the list of members, which shows the state of the invitations.
    dispatch(updateGroupMembersModal({ conversationId }));
  };
  // Enter calls `invite` even when the button is disabled, so `invite` itself has to cope with an
  // empty selection.
  useEnterKey('inviteContactModal', invite);

  // Nobody to show disables the button and replaces the list by a message, which depends on
  // whether a search has excluded everybody or there are no contacts to invite.
  const hasNobody = contactsToInvite.length === 0;
  return (
    <VessaWrapperModal
      modalId="inviteContactModal"
      headerChildren={<ModalBasicHeader title={tr('membersInvite')} showExitIcon />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={tr('membersInviteTitle')}
            disabled={hasNobody}
            dataTestId="vessa-confirm-ok-button"
            onClick={invite}
          />
          <ModalAction
            text={tr('cancel')}
            isDanger
            dataTestId="vessa-confirm-cancel-button"
            onClick={close}
          />
        </ModalActions>
      }
    >
      <SpacerLG />
      {isInGroup && (
        <TesterToggle
          label="Share History?"
          active={shareHistory}
          onToggle={() => setShareHistory(!shareHistory)}
        />
      )}
      <VessaSearchInput searchType="invite-contact-to" />
      {!hasNobody && (
        <StyledContactListInModal ids={contactsToInvite}>
          {id => (
            <MemberListItem
              pubkey={id}
              isSelected={selected.includes(id)}
              onSelect={addTo}
              onUnselect={removeFrom}
              disableBg
            />
          )}
        </StyledContactListInModal>
      )}
      {hasNobody && (isSearch ? <NothingFound /> : <NoContacts />)}
    </VessaWrapperModal>
  );
}
