import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { tr } from '../../localization/locale_tools';
import { VessaButtonType } from '../../shared/dialogs';
import { focusVisibleDisabled, focusVisibleOutline } from '../buttons/focus_visible';
import { VessaButton, type VessaButtonProps } from '../buttons/VessaButton';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';
import { Localizer, type LocalizerProps } from '../text/Localizer';
import styles from './parts.module.css';

interface ModalActionsContainerProps {
  children: ReactNode;
  buttonType?: VessaButtonType;
  maxWidth?: CSSProperties['maxWidth'];
  style?: CSSProperties;
}

export function ModalActionsContainer({
  children,
  buttonType,
  maxWidth = '300px',
  style,
}: ModalActionsContainerProps) {
  const margin = buttonType === VessaButtonType.Simple ? 'sm' : 'lg';
  return (
    <div
      className={styles.actions}
      style={{ maxWidth, marginBlock: `var(--margins-${margin})`, ...style }}
      data-testid="modal-actions-container"
    >
      {children}
    </div>
  );
}

export function ModalBottomButtonWithBorder(
  props: Pick<
    VessaButtonProps,
    'text' | 'onClick' | 'buttonColor' | 'buttonType' | 'dataTestId' | 'disabled' | 'ariaLabel'
  >,
) {
  return <VessaButton {...props} style={{ minWidth: 'var(--modal-actions-outline-min-width)' }} />;
}

export function ModalBackButton({ onClick }: { onClick?: () => void }) {
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.CHEVRON_LEFT}
      ariaLabel={tr('back')}
      iconSize="large"
      iconColor="var(--text-primary-color)"
      dataTestId="modal-back-button"
      onClick={onClick}
    />
  );
}

export function ModalPencilIcon({ onClick }: { onClick?: () => void }) {
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.PENCIL}
      ariaLabel={tr('edit')}
      iconSize="large"
      iconColor="var(--text-primary-color)"
      dataTestId="modal-pencil-button"
      focusVisibleEffect={focusVisibleOutline}
      onClick={onClick}
    />
  );
}

interface ModalTextProps {
  localizerProps: LocalizerProps;
  dataTestId?: string;
  style?: CSSProperties;
}

/** The first lines of a text by somebody, such as a message. */
export function ModalQuote({ text }: { text: string }) {
  return (
    <div className={styles.quote} dir="auto">
      {text}
    </div>
  );
}

/**
 * The text of a dialog. Set `isNextQuestion` when it asks a second question: the text then gets the focus, so that
 * screen readers read it, and another press of Enter doesn't answer it.
 */
export function ModalDescription({
  localizerProps,
  dataTestId,
  style,
  isNextQuestion = false,
}: ModalTextProps & { isNextQuestion?: boolean }) {
  const text = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isNextQuestion) text.current!.focus();
  }, [isNextQuestion]);
  return (
    <div
      ref={text}
      className={`${styles.description} ${focusVisibleDisabled}`}
      data-testid={dataTestId}
      style={style}
      tabIndex={isNextQuestion ? -1 : undefined}
    >
      <Localizer {...localizerProps} />
    </div>
  );
}

/** A description of any length, which scrolls if it is too long. */
export function ModalLongDescription(props: ModalTextProps) {
  return (
    <div className={styles.longText}>
      <ModalDescription {...props} />
    </div>
  );
}

export function ModalWarning({ style, ...props }: ModalTextProps) {
  const look = { color: 'var(--warning-color)', fontSize: 'var(--font-size-sm)', ...style };
  return <ModalDescription {...props} style={look} />;
}

export function ModalFlexContainer({ children }: { children: ReactNode }) {
  return <div className={styles.column}>{children}</div>;
}
