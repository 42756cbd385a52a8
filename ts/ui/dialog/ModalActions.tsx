/*
 * The button row of a dialog and the buttons for it. Both set the type `Simple`, so that the
 * container and its buttons match.
 */
import type { ReactNode } from 'react';
import { VessaButtonColor, VessaButtonType } from '../../shared/dialogs';
import { VessaButton, type VessaButtonProps } from '../buttons/VessaButton';
import { ModalActionsContainer } from './parts';

/** The row of text buttons at the bottom of a dialog. */
export function ModalActions({ children }: { children: ReactNode }) {
  return (
    <ModalActionsContainer buttonType={VessaButtonType.Simple}>{children}</ModalActionsContainer>
  );
}

interface ModalActionProps
  extends Pick<VessaButtonProps, 'dataTestId' | 'disabled' | 'onClick' | 'text'> {
  isDanger?: boolean;
}

/**
 * Takes out `isDanger`, which `VessaButton` doesn't know. The type and colour come after the
 * spread, so callers can't replace them.
 */
export function ModalAction({ isDanger, ...button }: ModalActionProps) {
  return (
    <VessaButton
      {...button}
      buttonType={VessaButtonType.Simple}
      buttonColor={isDanger ? VessaButtonColor.Danger : undefined}
    />
  );
}
