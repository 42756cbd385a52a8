/** Which tab is shown, and what lies over the chat list and in the right panel. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export type ZeltoTab = 'chats' | 'status' | 'calls' | 'wallet' | 'settings';

interface FilledOverlay<Type extends string> {
  type: Type;
  /** read once, when the overlay opens */
  params: { initialInputValue: string };
}

export type LeftOverlayMode =
  | { type: 'choose-action' | 'invite-a-friend' | 'message-requests'; params: null }
  | FilledOverlay<'message'>
  | FilledOverlay<'closed-group'>
  | FilledOverlay<'open-group'>;

export type RightOverlayMode =
  | { type: 'default'; params: null }
  | { type: 'message_info'; params: { messageId: string; visibleAttachmentIndex: number } };

export interface SectionState {
  zeltoTab: ZeltoTab;
  isAppFocused: boolean;
  /** missing while the chat list is shown */
  leftOverlayMode: LeftOverlayMode | undefined;
  /** missing is shown like 'default' */
  rightOverlayMode: RightOverlayMode | undefined;
}

export const initialSectionState: SectionState = {
  zeltoTab: 'chats',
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
    },
    setIsAppFocused(state, { payload }: PayloadAction<boolean>) {
      state.isAppFocused = payload;
    },
  },
});

export const sectionActions = sectionSlice.actions;
