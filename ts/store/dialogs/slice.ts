/**
 * One slot for each dialog. It contains the dialog's options while it is open, else null.
 *
 *     dispatch(changeNickNameModal({ conversationId }));
 *     dispatch(changeNickNameModal(null));
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { DialogOptions, DialogToOpen, ModalSlotId } from '../../shared/dialogs';
import { chatMerged } from '../conversations/slice';
import { type DialogActionName, SLOT_OF_ACTION } from './slots';

type ModalState = { [Slot in ModalSlotId]: DialogOptions[Slot] | null } & {
  /** The open dialogs, in the order in which they were opened. */
  modalStack: ModalSlotId[];
};

type Reducers = {
  [Name in DialogActionName]: (
    state: ModalState,
    action: PayloadAction<DialogOptions[(typeof SLOT_OF_ACTION)[Name]] | null>,
  ) => void;
};

/**
 * These dialogs are closed when a notification or a call opens a chat. They contain nothing that the user has
 * typed.
 */
const CLOSED_FOR_CHAT: ModalSlotId[] = [
  'lightBoxOptions',
  'outgoingLightBoxOptions',
  'cameraModal',
  'userProfileModal',
  'reactListModal',
  'keyboardShortcutsModal',
  'onionPathModal',
];

const slots = Object.values(SLOT_OF_ACTION);

export const initialModalState = {
  modalStack: [],
  ...Object.fromEntries(slots.map(slot => [slot, null])),
} as unknown as ModalState;

const reducers = Object.fromEntries(
  Object.entries(SLOT_OF_ACTION).map(([name, slot]) => [
    name,
    (state: ModalState, { payload }: PayloadAction<never>) => pushOrPopModal(state, slot, payload),
  ]),
) as unknown as Reducers;

export const modalSlice = createSlice({
  name: 'modals',
  initialState: initialModalState,
  reducers: {
    ...reducers,
    /** Opens any dialog by its slot name. */
    openModal(state, { payload }: PayloadAction<DialogToOpen>) {
      pushOrPopModal(state as ModalState, payload.name, payload.options as never);
    },
    closeModal(state, { payload }: PayloadAction<ModalSlotId>) {
      pushOrPopModal(state as ModalState, payload, null);
    },
    /** Closes the dialogs that would cover a chat that is opened by a notification or a call. */
    uncoverChat(state) {
      for (const slot of CLOSED_FOR_CHAT) pushOrPopModal(state as ModalState, slot, null);
      // On the other pages, the user may have changed something that is not saved yet.
      if (state.conversationSettingsModal?.settingsModalPage === 'default') {
        pushOrPopModal(state as ModalState, 'conversationSettingsModal', null);
      }
    },
  },
  extraReducers: builder =>
    // Two chats with the same person were merged, and the old one is now empty. Its open dialogs continue
    // with the merged chat, so that their changes are not lost.
    builder.addCase(chatMerged, (state, { payload: { from, to } }) => {
      // But close a question about the old chat. "Clear", for example, would clear only that empty chat, and
      // report success.
      if (state.confirmModal?.conversationId === from) {
        pushOrPopModal(state as ModalState, 'confirmModal', null);
      }
      for (const slot of state.modalStack) {
        const options = state[slot];
        if (options && 'conversationId' in options && options.conversationId === from) {
          options.conversationId = to;
        }
      }
    }),
});

export const {
  changeNickNameModal,
  closeModal,
  onionPathModal,
  openModal,
  uncoverChat,
  updateAddModeratorsModal,
  updateBanOrUnbanUserModal,
  updateBlockOrUnblockModal,
  updateCameraModal,
  updateConfirmModal,
  updateConversationDetailsModal,
  updateConversationSettingsModal,
  updateDebugMenuModal,
  updateDeleteAccountModal,
  updateEditProfilePictureModal,
  updateEnterPasswordModal,
  updateForwardModal,
  updateGroupMembersModal,
  updateHideRecoveryPasswordModal,
  updateInviteContactModal,
  updateKeyboardShortcutsMenuModal,
  updateLightBoxOptions,
  updateLocalizedPopupDialog,
  updateOpenUrlModal,
  updateOutgoingLightBoxOptions,
  updateReactClearAllModal,
  updateReactListModal,
  updateRemoveModeratorsModal,
  updateUserProfileModal,
  updateVessaCTA,
  userSettingsModal,
} = modalSlice.actions;

/** Opens a dialog, or closes it if `options` is null. A dialog that is already open keeps its position. */
function pushOrPopModal<Slot extends ModalSlotId>(
  state: ModalState,
  slot: Slot,
  options: DialogOptions[Slot] | null,
): void {
  // The list of shortcuts must not cover a picture.
  if (slot === 'keyboardShortcutsModal' && options && state.lightBoxOptions) return;
  const others = state.modalStack.filter(open => open !== slot);
  if (options === null) state.modalStack = others;
  else if (others.length === state.modalStack.length) state.modalStack.push(slot);
  (state as Record<Slot, unknown>)[slot] = options;
  if (slot === 'lightBoxOptions' && state.lightBoxOptions) selectClicked(state.lightBoxOptions);
}

function selectClicked(lightBox: DialogOptions['lightBoxOptions']): void {
  const { media, attachment } = lightBox;
  if (!media || !attachment) return;
  lightBox.selectedIndex =
    media.length <= 1 ? 0 : media.findIndex(item => item.attachment.path === attachment.path);
}
