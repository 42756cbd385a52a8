/*
 * Wraps the content of one setting in a modal with the same id as the first page's, plus a back
 * button and a slot for the page's own button. The page state yields the title and both ways out;
 * the caller supplies the rest.
 */
import type { ReactNode } from 'react';
import type { ConversationSettingsModalState } from '../../../../shared/dialogs';
import { ModalBasicHeader } from '../../../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalBackButton } from '../../../../ui/dialog/parts';
import { VessaWrapperModal, WrapperModalWidth } from '../../../../ui/dialog/VessaWrapperModal';
import { useBackActionForPage, useCloseActionFromPage, useTitleFromPage } from './page_hooks';

interface SettingsSubPageProps {
  state: ConversationSettingsModalState;
  button: ReactNode;
  children: ReactNode;
}

/** The frame of a page for a single setting. */
export function SettingsSubPage({ state, button, children }: SettingsSubPageProps) {
  const title = useTitleFromPage(state.settingsModalPage);
  // Undefined for a page opened on its own, which then has no back button. Where it is defined,
  // `close` below does the same, so closing also leads to the first page.
  const goBack = useBackActionForPage(state);
  const close = useCloseActionFromPage(state);
  return (
    <VessaWrapperModal
      modalId="conversationSettingsModal"
      headerChildren={
        <ModalBasicHeader
          title={title}
          bigHeader
          extraLeftButton={goBack && <ModalBackButton onClick={goBack} />}
        />
      }
      onClose={close}
      shouldOverflow
      topAnchor="5vh"
      $contentMinWidth={WrapperModalWidth.narrow}
      buttonChildren={<ModalActionsContainer>{button}</ModalActionsContainer>}
    >
      {children}
    </VessaWrapperModal>
  );
}
