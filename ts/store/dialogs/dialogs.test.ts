import { expect, test } from 'vitest';
import { createStore } from '../store';
import {
  changeNickNameModal,
  openModal,
  updateBlockOrUnblockModal,
  updateConfirmModal,
  updateKeyboardShortcutsMenuModal,
  updateLightBoxOptions,
} from './slice';

const BISI = { conversationId: 'bisi' };

test('an open dialog keeps its place when it is opened again, and the others when it closes', () => {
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

test('a picture opens at the one that was clicked, and no list of shortcuts covers it', () => {
  const { dispatch, getState } = createStore();
  const attachment = { path: 'b' };
  const media = ['a', 'b', 'c'].map(path => ({ attachment: { path } }));
  dispatch(updateLightBoxOptions({ media, attachment } as never));
  dispatch(updateKeyboardShortcutsMenuModal({}));
  expect(getState().modals.modalStack).toEqual(['lightBoxOptions']);
  expect(getState().modals.lightBoxOptions?.selectedIndex).toBe(1);
});

test('a dialog keeps its callbacks', () => {
  const { dispatch, getState } = createStore();
  const onClickOk = () => {};
  dispatch(updateConfirmModal({ okText: { token: 'okay' }, onClickOk }));
  expect(getState().modals.confirmModal?.onClickOk).toBe(onClickOk);
});
