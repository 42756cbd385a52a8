/** What the window does when its state changes. For example, it closes an open menu when a call comes. */
import { setIsRinging } from '../../messaging/calls/ringtone';
import { getHasIncomingCall } from '../../store/calls/selectors';
import { answerCall } from '../../store/calls/slice';
import { isDeclined } from '../../store/conversations/contacts';
import { closeModal, uncoverChat } from '../../store/dialogs/slice';
import { addEffect } from '../../store/effects';
import { groupInfoActions } from '../../store/groups/slice';
import '../../store/conversations/follow_renames';
import { getIsIncomingRequest } from '../../store/conversations/hooks';
import { isHiddenChat, resetConversationExternal } from '../../store/conversations/slice';
import '../../store/search/search_again';
import { sectionActions } from '../../store/section/slice';
import type { InboxState } from '../../store/store';
import { closeContextMenus } from '../../ui/menus/context_menus';
import { registerCtaInteraction } from '../actions/call_to_action/cta_history';
import { hasUnsent } from '../conversation/composer/unsent';

const becomesHidden = (id: string | undefined, now: InboxState, before: InboxState) =>
  id !== undefined && isHidden(now, id) && !isHidden(before, id);
const isHidden = ({ conversations }: InboxState, id: string) => {
  const convo = conversations.conversationLookup.get(id);
  return Boolean(convo && isHiddenChat(convo));
};
/** Returns the people selected for a new group who were contacts before, but aren't any more. */
const findLostMembers = (now: InboxState, before: InboxState) =>
  now.conversations === before.conversations
    ? []
    : now.groups.creationMembersSelected.filter(id => isContact(before, id) && !isContact(now, id));
const isContact = ({ conversations }: InboxState, id: string) => {
  const convo = conversations.conversationLookup.get(id);
  return Boolean(convo && !convo.isBlocked && !isDeclined(convo));
};
const getSettingsPage = ({ modals }: InboxState) => modals.userSettingsModal;

// Close an open menu, which would cover the dialog or the incoming call and take the key presses meant for
// it.
addEffect({
  predicate: (_, now, before) =>
    now.modals.modalStack.length > before.modals.modalStack.length ||
    (getHasIncomingCall(now) && !getHasIncomingCall(before)),
  effect: closeContextMenus,
});

addEffect({ actionCreator: answerCall, effect: (_, { dispatch }) => void dispatch(uncoverChat()) });

// Closes the settings and the confirmation dialog of a private chat when the chat is deleted, for example on
// another device. `ModalContainer` doesn't do that, because a deleted private chat still exists: it is only
// hidden.
for (const slot of ['confirmModal', 'conversationSettingsModal'] as const) {
  addEffect({
    predicate: (_, now, before) => becomesHidden(now.modals[slot]?.conversationId, now, before),
    effect: (_, { dispatch }) => void dispatch(closeModal(slot)),
  });
}

// Closes the open chat when another device has deleted it. If the user is writing in it, it stays open, and
// sending brings it back to the list. It also stays open if it was hidden before: then the user has opened it
// from the list of contacts.
addEffect({
  predicate(_, now, before) {
    const id = now.conversations.selectedConversation;
    return becomesHidden(id, now, before) && !hasUnsent(now, id);
  },
  effect: (_, { dispatch }) => void dispatch(resetConversationExternal()),
});

// Closes the question whether to delete a message request when another device has accepted the request.
// Otherwise the answer "Delete" would delete the new contact.
addEffect({
  predicate(_, now, before) {
    const id = now.modals.confirmModal?.conversationId;
    return getIsIncomingRequest(before, id) && !getIsIncomingRequest(now, id);
  },
  effect: (_, { dispatch }) => void dispatch(closeModal('confirmModal')),
});

// Deselects a contact in the form for a new group when the contact is blocked or deleted. The form no longer
// lists them then, so the user couldn't see that they would be invited.
addEffect({
  predicate: (_, now, before) => findLostMembers(now, before).length > 0,
  effect(_, { dispatch, getState, getOriginalState }) {
    for (const memberToRemove of findLostMembers(getState(), getOriginalState())) {
      dispatch(groupInfoActions.removeSelectedGroupMember({ memberToRemove }));
    }
  },
});

addEffect({
  predicate: (_, { modals }, before) =>
    modals.vessaCTAModal !== null && modals.vessaCTAModal !== before.modals.vessaCTAModal,
  effect: (_, { getState }) =>
    registerCtaInteraction(getState().modals.vessaCTAModal!.variant, 'open'),
});

// Show the section with the settings when one of their pages is opened.
addEffect({
  predicate: (_, now, before) =>
    getSettingsPage(now) !== null && getSettingsPage(now) !== getSettingsPage(before),
  effect(_, { dispatch }) {
    dispatch(sectionActions.resetLeftOverlayMode());
    dispatch(sectionActions.setZeltoTab('settings'));
    dispatch(sectionActions.setIsMainInFront(true));
  },
});

// Close the open settings page when the user switches to another section.
addEffect({
  predicate: (_, { section }, before) =>
    section.zeltoTab !== before.section.zeltoTab && section.zeltoTab !== 'settings',
  effect: (_, { dispatch }) => void dispatch(closeModal('userSettingsModal')),
});

// In a small window, return to the list when the settings page is closed.
addEffect({
  predicate: (_, now, before) =>
    getSettingsPage(now) === null &&
    getSettingsPage(before) !== null &&
    now.section.zeltoTab === 'settings',
  effect: (_, { dispatch }) => void dispatch(sectionActions.setIsMainInFront(false)),
});

// In a small window, return to the list when the open chat is closed, for example because it was deleted.
addEffect({
  predicate: (_, { conversations, section }, before) =>
    before.conversations.selectedConversation !== undefined &&
    conversations.selectedConversation === undefined &&
    section.zeltoTab === 'chats',
  effect: (_, { dispatch }) => void dispatch(sectionActions.setIsMainInFront(false)),
});

const rings = ({ call }: InboxState) =>
  call.ongoingCallStatus === 'incoming' || call.ongoingCallStatus === 'offering';

addEffect({
  predicate: (_, now, before) => rings(now) !== rings(before),
  effect: (_, { getState }) => setIsRinging(rings(getState())),
});
