/*
 * Drives the dialog slice with a real store and checks two things after each step: the order of
 * the open dialogs in `modalStack`, and the options in their slots. It covers opening, opening
 * again and closing, closing after a save, and making room for a chat.
 */
import { expect, test } from 'vitest';
import { setPageStore } from '../page_store';
import { createStore } from '../store';
import { prepareToClose } from './prepare_to_close';
import {
  changeNickNameModal,
  openModal,
  uncoverChat,
  updateBlockOrUnblockModal,
  updateConfirmModal,
  updateConversationDetailsModal,
  updateConversationSettingsModal,
  updateKeyboardShortcutsMenuModal,
  updateLightBoxOptions,
} from './slice';

const BISI = { conversationId: 'bisi' };

test('open dialogs keep their order when one of them is opened again or closed', () => {
  const { dispatch, getState } = createStore();
  dispatch(changeNickNameModal({ conversationId: 'amaka' }));
  dispatch(openModal({ name: 'groupMembersModal', options: BISI }));
  // The slot gets new options but keeps its place, so the nickname dialog stays first, below the
  // members dialog, and does not move to the top.
  dispatch(changeNickNameModal(BISI));
  expect(getState().modals).toMatchObject({
    modalStack: ['nickNameModal', 'groupMembersModal'],
    nickNameModal: BISI,
  });
  dispatch(changeNickNameModal(null));
  // Closing a dialog that is not open leaves the stack as it is.
  dispatch(updateBlockOrUnblockModal(null));
  expect(getState().modals).toMatchObject({
    modalStack: ['groupMembersModal'],
    nickNameModal: null,
    confirmModal: null,
  });
});

test('opens the picture viewer at the clicked picture; the list of keyboard shortcuts cannot be opened above it', () => {
  const { dispatch, getState } = createStore();
  const attachment = { path: 'b' };
  const media = ['a', 'b', 'c'].map(path => ({ attachment: { path } }));
  dispatch(updateLightBoxOptions({ media, attachment } as never));
  dispatch(updateKeyboardShortcutsMenuModal({}));
  expect(getState().modals.modalStack).toEqual(['lightBoxOptions']);
  // The clicked path 'b' is the second of three, so its index is 1.
  expect(getState().modals.lightBoxOptions?.selectedIndex).toBe(1);
});

test('when a change is saved, closes its dialog, but not if the user has opened the dialog again meanwhile', () => {
  const store = createStore();
  // `prepareToClose` reads and dispatches through the page store, so that has to be this store
  // before the first call.
  setPageStore(store);
  // The copy matters: `prepareToClose` recognises a dialog by the identity of its options. With
  // the same object both times, `closeFirst` would close the second dialog.
  const open = () => store.dispatch(updateConversationDetailsModal({ ...BISI }));
  const readOpen = () => store.getState().modals.modalStack;
  open();
  const closeFirst = prepareToClose('updateConversationDetailsModal');
  store.dispatch(updateConversationDetailsModal(null));
  open();
  const closeSecond = prepareToClose('updateConversationDetailsModal');
  closeFirst();
  expect(readOpen()).toHaveLength(1);
  closeSecond();
  expect(readOpen()).toEqual([]);
});

test('when a call or notification opens a chat, closes the settings of a conversation, except pages that may contain unsaved changes', () => {
  const { dispatch, getState } = createStore();
  for (const page of ['default', 'notifications'] as const) {
    dispatch(updateConversationSettingsModal({ ...BISI, settingsModalPage: page }));
    dispatch(uncoverChat());
    // The first round leaves nothing open, so the second starts from an empty stack and its 1 is
    // the notifications page that stayed.
    expect(getState().modals.modalStack).toHaveLength(page === 'default' ? 0 : 1);
  }
});

test('the options of a dialog can contain functions', () => {
  const { dispatch, getState } = createStore();
  const onClickOk = () => {};
  dispatch(updateConfirmModal({ okText: { token: 'okay' }, onClickOk }));
  expect(getState().modals.confirmModal?.onClickOk).toBe(onClickOk);
});
