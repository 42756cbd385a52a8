/**
 * The dialogs of a window without an account. Their slice and its actions bear the names of those in the
 * main window's store, so dialogs that both windows have work here too.
 */
import { configureStore, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { useSelector } from 'react-redux';
import type { ConfirmModalState, DialogOptions } from '../../shared/dialogs';

export interface QuitModalProps {
  i18nMessage: NonNullable<ConfirmModalState['i18nMessage']>;
  onClickOk?: () => Promise<unknown>;
  onClickCancel?: () => unknown;
}

interface OnboardingModals {
  termsOfServicePrivacyModalState: { show: boolean } | null;
  openUrlModal: DialogOptions['openUrlModal'] | null;
  quitModalState: QuitModalProps | null;
}

const firstState: OnboardingModals = {
  termsOfServicePrivacyModalState: null,
  openUrlModal: null,
  quitModalState: null,
};

const slice = createSlice({
  name: 'modals',
  initialState: firstState,
  reducers: {
    updateTermsOfServicePrivacyModal(
      state,
      { payload }: PayloadAction<OnboardingModals['termsOfServicePrivacyModalState']>,
    ) {
      state.termsOfServicePrivacyModalState = payload;
    },
    updateOpenUrlModal(state, { payload }: PayloadAction<OnboardingModals['openUrlModal']>) {
      state.openUrlModal = payload;
    },
    updateQuitModal(state, { payload }: PayloadAction<OnboardingModals['quitModalState']>) {
      state.quitModalState = payload;
    },
  },
});

export const { updateQuitModal, updateTermsOfServicePrivacyModal } = slice.actions;

export const onboardingStore = configureStore({
  reducer: { modals: slice.reducer },
  // dialogs hold callbacks
  middleware: getDefaults => getDefaults({ serializableCheck: false }),
  devTools: false,
});

const useModals = () =>
  useSelector((state: ReturnType<typeof onboardingStore.getState>) => state.modals);

export const useQuitModalState = () => useModals().quitModalState;
export const useTermsOfServicePrivacyModalState = () => useModals().termsOfServicePrivacyModalState;
