/** The frame of every page of the settings. */
import { type ComponentProps, type ReactNode, useEffect, useRef } from 'react';
import type { UserSettingsPageState } from '../../shared/dialogs';
import { focusVisibleDisabled } from '../../ui/buttons/focus_visible';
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
  /** after the content */
  buttonChildren?: ReactNode;
  onClose?: (() => void) | null;
}

export function UserSettingsModalContainer({
  children,
  onClose,
  ...frame
}: UserSettingsModalContainerProps) {
  const page = useRef<HTMLDivElement>(null);
  // Tab goes on in the page that was opened; a field that has taken the focus by itself keeps it
  useEffect(() => {
    if (!page.current?.contains(document.activeElement)) page.current?.focus();
  }, []);
  return (
    <VessaWrapperModal {...frame} modalId="userSettingsModal" onClose={onClose ?? undefined}>
      <div ref={page} className={`${styles.page} ${focusVisibleDisabled}`} tabIndex={-1}>
        {children}
      </div>
    </VessaWrapperModal>
  );
}

interface SettingsPageProps
  extends Pick<UserSettingsModalContainerProps, 'buttonChildren' | 'children'> {
  state: UserSettingsPageState;
  /** at the end of the header */
  extraRightButton?: ReactNode;
}

/** With its title and the way back. */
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

/** Rows under a title. */
export function SettingsSection({ children, ...label }: SettingsSectionProps) {
  return (
    <>
      <PanelLabelWithDescription {...label} />
      <PanelButtonGroup>{children}</PanelButtonGroup>
    </>
  );
}
