/** The selected section, the overlay above the chat list, and the content of the right panel. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export type ZeltoTab = 'chats' | 'status' | 'calls' | 'wallet' | 'settings';

interface FilledOverlay<Type extends string> {
  type: Type;
  /** The text in the overlay's field when the overlay opens. Later changes have no effect. */
  params: { initialInputValue: string };
}

export type LeftOverlayMode =
  | { type: 'choose-action' | 'invite-a-friend' | 'message-requests'; params: null }
  | FilledOverlay<'message'>
  | FilledOverlay<'closed-group'>
  | FilledOverlay<'open-group'>;

type RightOverlayMode =
  | { type: 'default'; params: null }
  | { type: 'message_info'; params: { messageId: string; visibleAttachmentIndex: number } };

interface SectionState {
  zeltoTab: ZeltoTab;
  /** Small windows show either the list or the main area. True if they show the main area. */
  isMainInFront: boolean;
  isAppFocused: boolean;
  /**
   * What covers the chat list, such as the overlay for a new message. Undefined while the list is visible.
   */
  leftOverlayMode: LeftOverlayMode | undefined;
  /** Undefined is treated like 'default'. */
  rightOverlayMode: RightOverlayMode | undefined;
}

export const initialSectionState: SectionState = {
  zeltoTab: 'chats',
  isMainInFront: false,
  isAppFocused: false,
  leftOverlayMode: undefined,
  rightOverlayMode: { type: 'default', params: null },
};

export const sectionSlice = createSlice({
  name: 'sectionSlice',
  initialState: initialSectionState,
  reducers: {
    setLeftOverlayMode(state, { payload }: PayloadAction<LeftOverlayMode>) {
      state.leftOverlayMode = payload;
      // The overlay is part of the chats pane, so show that pane. Another section or, in a small window, a
      // chat may be open.
      state.zeltoTab = 'chats';
      state.isMainInFront = false;
    },
    resetLeftOverlayMode(state) {
      state.leftOverlayMode = undefined;
    },
    setRightOverlayMode(state, { payload }: PayloadAction<RightOverlayMode>) {
      state.rightOverlayMode = payload;
    },
    resetRightOverlayMode(state) {
      state.rightOverlayMode = undefined;
    },
    setZeltoTab(state, { payload }: PayloadAction<ZeltoTab>) {
      state.zeltoTab = payload;
      state.isMainInFront = false;
    },
    setIsMainInFront(state, { payload }: PayloadAction<boolean>) {
      state.isMainInFront = payload;
    },
    setIsAppFocused(state, { payload }: PayloadAction<boolean>) {
      state.isAppFocused = payload;
    },
  },
});

export const sectionActions = sectionSlice.actions;
