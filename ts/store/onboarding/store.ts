/**
 * The dialogs of the window in which an account is created. The slice and its actions have the same names as
 * those of the main window's store, so that dialogs can be used in both windows.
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
  // The options of dialogs contain callbacks, which can't be serialised.
  middleware: getDefaults => getDefaults({ serializableCheck: false }),
  devTools: false,
});

const useModals = () =>
  useSelector((state: ReturnType<typeof onboardingStore.getState>) => state.modals);

export const useQuitModalState = () => useModals().quitModalState;
export const useTermsOfServicePrivacyModalState = () => useModals().termsOfServicePrivacyModalState;
