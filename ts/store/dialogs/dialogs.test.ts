import { expect, test } from 'vitest';
import { createStore } from '../store';
import {
  changeNickNameModal,
  closeModalOf,
  openModal,
  uncoverChat,
  updateBlockOrUnblockModal,
  updateConfirmModal,
  updateConversationSettingsModal,
  updateKeyboardShortcutsMenuModal,
  updateLightBoxOptions,
} from './slice';

const BISI = { conversationId: 'bisi' };

test('open dialogs keep their order when one of them is opened again or closed', () => {
  const { dispatch, getState } = createStore();
  dispatch(changeNickNameModal({ conversationId: 'amaka' }));
  dispatch(openModal({ name: 'groupMembersModal', options: BISI }));
  dispatch(changeNickNameModal(BISI));
  expect(getState().modals).toMatchObject({
    modalStack: ['nickNameModal', 'groupMembersModal'],
    nickNameModal: BISI,
  });
  dispatch(changeNickNameModal(null));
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
  expect(getState().modals.lightBoxOptions?.selectedIndex).toBe(1);
});

test('closeModalOf does not close the settings of another conversation', () => {
  const { dispatch, getState } = createStore();
  const slot = 'conversationSettingsModal';
  dispatch(updateConversationSettingsModal({ ...BISI, settingsModalPage: 'default' }));
  dispatch(closeModalOf({ slot, conversationId: 'amaka' }));
  expect(getState().modals.modalStack).toEqual([slot]);
  dispatch(closeModalOf({ slot, ...BISI }));
  expect(getState().modals.modalStack).toEqual([]);
});

test('when a call or notification opens a chat, closes the settings of a conversation, except pages that may contain unsaved changes', () => {
  const { dispatch, getState } = createStore();
  for (const page of ['default', 'notifications'] as const) {
    dispatch(updateConversationSettingsModal({ ...BISI, settingsModalPage: page }));
    dispatch(uncoverChat());
    expect(getState().modals.modalStack).toHaveLength(page === 'default' ? 0 : 1);
  }
});

test('the options of a dialog can contain functions', () => {
  const { dispatch, getState } = createStore();
  const onClickOk = () => {};
  dispatch(updateConfirmModal({ okText: { token: 'okay' }, onClickOk }));
  expect(getState().modals.confirmModal?.onClickOk).toBe(onClickOk);
});
