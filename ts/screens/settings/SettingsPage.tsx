/** The frame of every settings page. */
import { type ComponentProps, type ReactNode, useEffect, useRef } from 'react';
import type { UserSettingsPageState } from '../../shared/dialogs';
import { focusVisibleDisabled } from '../../ui/buttons/focus_visible';
import { useModalTitleId } from '../../ui/dialog/frame_contexts';
import { ModalBasicHeader } from '../../ui/dialog/ModalBasicHeader';
import { ModalBackButton } from '../../ui/dialog/parts';
import { VessaWrapperModal } from '../../ui/dialog/VessaWrapperModal';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../ui/panel_rows/PanelButton';
import {
  useUserSettingsBackAction,
  useUserSettingsCloseAction,
  useUserSettingsTitle,
} from './page_rules';
import styles from './settings_page.module.css';

interface UserSettingsModalContainerProps {
  children: ReactNode;
  headerChildren?: ReactNode;
  /** Buttons below the content. */
  buttonChildren?: ReactNode;
  onClose?: (() => void) | null;
}

export function UserSettingsModalContainer({
  children,
  onClose,
  ...frame
}: UserSettingsModalContainerProps) {
  return (
    <VessaWrapperModal {...frame} modalId="userSettingsModal" onClose={onClose ?? undefined}>
      <FocusedPage>{children}</FocusedPage>
    </VessaWrapperModal>
  );
}

/** Takes the focus, so that screen readers read the title and Tab continues here. A field with autofocus keeps it. */
function FocusedPage({ children }: { children: ReactNode }) {
  const page = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!page.current?.contains(document.activeElement)) page.current?.focus();
  }, []);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for the fields of a form
    <div
      ref={page}
      role="group"
      aria-labelledby={useModalTitleId()}
      className={`${styles.page} ${focusVisibleDisabled}`}
      tabIndex={-1}
    >
      {children}
    </div>
  );
}

interface SettingsPageProps
  extends Pick<UserSettingsModalContainerProps, 'buttonChildren' | 'children'> {
  state: UserSettingsPageState;
  extraRightButton?: ReactNode;
}

/** A page with its title, and a button that leads back to the parent page. */
export function SettingsPage({ state, extraRightButton, ...content }: SettingsPageProps) {
  const goBack = useUserSettingsBackAction(state);
  return (
    <UserSettingsModalContainer
      {...content}
      onClose={useUserSettingsCloseAction(state)}
      headerChildren={
        <ModalBasicHeader
          title={useUserSettingsTitle(state)}
          bigHeader
          showExitIcon
          extraLeftButton={goBack && <ModalBackButton onClick={goBack} />}
          extraRightButton={extraRightButton}
        />
      }
    />
  );
}

interface SettingsSectionProps extends ComponentProps<typeof PanelLabelWithDescription> {
  children: ReactNode;
}

/** A group of rows with a title. */
export function SettingsSection({ children, ...label }: SettingsSectionProps) {
  return (
    <>
      <PanelLabelWithDescription {...label} />
      <PanelButtonGroup>{children}</PanelButtonGroup>
    </>
  );
}
