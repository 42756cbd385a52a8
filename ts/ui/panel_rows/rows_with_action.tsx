/** Rows with a toggle, a radio button or a button at their end. A click anywhere on the row triggers it. */
import type { ReactNode } from 'react';
import type { VessaButtonColor } from '../../shared/dialogs';
import { buildButtonLook } from '../buttons/VessaButton';
import { VessaRadio } from '../buttons/VessaRadio';
import { VessaToggle } from '../buttons/VessaToggle';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { LucideIcon } from '../icons/LucideIcon';
import { AnimatedSpinnerIcon } from '../loading/AnimatedSpinnerIcon';
import { PanelButton, type PanelButtonProps, StyledPanelButtonSeparator } from './PanelButton';
import styles from './panel_rows.module.css';

type OnClick = PanelButtonProps['onClick'];

interface GenericPanelButtonWithActionProps {
  textElement: ReactNode;
  actionElement: ReactNode;
  /** If undefined, the row is disabled. */
  onClick?: OnClick;
  rowDataTestId?: string;
  choice?: PanelButtonProps['choice'];
}

export function GenericPanelButtonWithAction({
  textElement,
  actionElement,
  onClick,
  rowDataTestId,
  choice,
}: GenericPanelButtonWithActionProps) {
  return (
    <>
      <PanelButton disabled={!onClick} onClick={onClick} dataTestId={rowDataTestId} choice={choice}>
        {textElement}
        <div className={styles.action}>{actionElement}</div>
      </PanelButton>
      <StyledPanelButtonSeparator />
    </>
  );
}

interface RowProps {
  textElement: ReactNode;
  disabled?: boolean;
  rowDataTestId?: string;
}

const END_PADDING = { paddingInlineEnd: 'var(--margins-xs)' };

export function PanelChevronButton({
  baseDataTestId,
  showAnimatedSpinnerIcon,
  disabled,
  onClick,
  textElement,
}: Omit<RowProps, 'rowDataTestId'> & {
  onClick?: OnClick;
  baseDataTestId: string;
  showAnimatedSpinnerIcon?: boolean;
}) {
  return (
    <GenericPanelButtonWithAction
      textElement={textElement}
      onClick={disabled ? undefined : onClick}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      actionElement={
        showAnimatedSpinnerIcon ? (
          <AnimatedSpinnerIcon size="huge" />
        ) : (
          <LucideIcon
            unicode={LUCIDE_ICONS_UNICODE.CHEVRON_RIGHT}
            iconSize="medium"
            iconColor="var(--text-primary-color)"
            dataTestId={`${baseDataTestId}-settings-chevron`}
            style={END_PADDING}
          />
        )
      }
    />
  );
}

export function PanelRadioButton({
  value,
  isSelected,
  onSelect,
  onUnselect,
  radioInputDataTestId,
  disabled,
  ...row
}: RowProps & {
  value: string;
  isSelected: boolean;
  onSelect?: () => void;
  onUnselect?: () => void;
  radioInputDataTestId?: string;
}) {
  return (
    <GenericPanelButtonWithAction
      {...row}
      choice={{ role: 'radio', isChosen: isSelected }}
      onClick={disabled ? undefined : () => (isSelected ? onUnselect?.() : onSelect?.())}
      actionElement={
        <VessaRadio
          active={isSelected}
          value={value}
          disabled={disabled}
          inputDataTestId={radioInputDataTestId}
          style={END_PADDING}
        />
      }
    />
  );
}

export function PanelToggleButton({
  active,
  onClick,
  toggleDataTestId,
  disabled,
  ...row
}: RowProps & { active: boolean; onClick?: OnClick; toggleDataTestId?: string }) {
  return (
    <GenericPanelButtonWithAction
      {...row}
      choice={{ role: 'switch', isChosen: active }}
      onClick={disabled ? undefined : onClick}
      actionElement={
        <div style={END_PADDING}>
          <VessaToggle active={active} dataTestId={toggleDataTestId} />
        </div>
      }
    />
  );
}

export function PanelWithButtonInline({
  buttonText,
  buttonColor,
  buttonDataTestId,
  onClick,
  disabled,
  ...row
}: RowProps & {
  buttonText: string;
  buttonColor?: VessaButtonColor;
  buttonDataTestId?: string;
  onClick?: OnClick;
}) {
  return (
    <GenericPanelButtonWithAction
      {...row}
      onClick={disabled ? undefined : onClick}
      actionElement={
        // Only looks like a button: the whole row is one, and a button must not contain another.
        <span {...buildButtonLook({ buttonColor })} data-testid={buttonDataTestId}>
          {buttonText}
        </span>
      }
    />
  );
}
