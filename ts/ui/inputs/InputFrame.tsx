/** The parts that all text fields share: the box, the button at its end, and the error below. */
import {
  type ChangeEvent,
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import { isEnterKey, isEscapeKey } from '../keyboard/key_predicates';
import { SpacerMD } from '../layout/Spacer';
import { Localizer, type LocalizerProps } from '../text/Localizer';
import styles from './inputs.module.css';

type TextSize = 'xxs' | 'xs' | 'sm' | 'md' | 'lg' | 'xl';

/** An empty text or object means that there is no error. */
type ProvidedError = string | LocalizerProps | Record<string, never> | undefined;

export interface FieldProps {
  value: string;
  onValueChanged: (value: string) => void;
  onEnterPressed?: () => void;
  providedError?: ProvidedError;
  placeholder?: string;
  ariaLabel?: string;
  maxLength?: number;
  autoFocus?: boolean;
  inputDataTestId?: string;
  errorDataTestId?: string;
  textSize?: TextSize;
  disabled?: boolean;
  padding?: CSSProperties['padding'];
  required?: boolean;
  tabIndex?: number;
  /** Rendered inside the box, at its end. */
  buttonEnd?: ReactNode;
  /** Lets Escape reach the dialog around the field. */
  allowEscapeKeyPassthrough?: boolean;
}

type InputFrameProps = Pick<
  FieldProps,
  'buttonEnd' | 'errorDataTestId' | 'providedError' | 'textSize'
> & { children: ReactNode };

export function InputFrame({
  children,
  buttonEnd,
  providedError,
  errorDataTestId,
  textSize,
}: InputFrameProps) {
  return (
    <StyledVessaInput textSize={textSize}>
      <BorderWithErrorState hasError={hasError(providedError)}>
        {children}
        {buttonEnd}
      </BorderWithErrorState>
      <SimpleErrorItem providedError={providedError} dataTestId={errorDataTestId} />
    </StyledVessaInput>
  );
}

function StyledVessaInput({
  textSize = 'sm',
  children,
}: {
  textSize?: TextSize;
  children: ReactNode;
}) {
  const look = { '--field-font-size': `var(--font-size-${textSize})` } as CSSProperties;
  return (
    <div className={styles.column} style={look}>
      {children}
    </div>
  );
}

function BorderWithErrorState({ hasError, children }: { hasError: boolean; children: ReactNode }) {
  return (
    <div className={styles.box} data-error={hasError}>
      {children}
    </div>
  );
}

function SimpleErrorItem({
  providedError,
  dataTestId,
}: {
  providedError?: ProvidedError;
  dataTestId?: string;
}) {
  if (!hasError(providedError)) return null;
  return (
    <>
      <SpacerMD />
      <div className={styles.error} role="alert" data-testid={dataTestId}>
        {typeof providedError === 'string' ? (
          providedError
        ) : (
          <Localizer {...(providedError as LocalizerProps)} />
        )}
      </div>
    </>
  );
}

/**
 * Returns true if there is an error. It is deliberately not a type guard, which would make type checking a
 * minute slower.
 */
export function hasError(error: ProvidedError): boolean {
  return typeof error === 'object' ? 'token' in error : Boolean(error);
}

export function useUpdateInputValue(onValueChanged: (value: string) => void, disabled?: boolean) {
  return (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => {
    if (!disabled) onValueChanged(event.target.value);
  };
}

/**
 * Focuses the first field of a form when it appears. During a request the form is disabled and loses the
 * focus. Afterwards the same field gets it back, so that the user can correct the text or enter the next one.
 * If the user had clicked a button, the first field gets the focus.
 */
export function useFieldFocus<Field extends HTMLElement>(disabled = false, isFirst = false) {
  const field = useRef<Field>(null);
  const origin = useRef<Element>(null);
  // The attribute `autoFocus` would come too early: a dialog below this one would take the focus back.
  useEffect(() => {
    if (isFirst) field.current?.focus();
  }, [isFirst]);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (disabled) {
      // The form is disabled now, but the browser has not taken the focus from it yet.
      const isOurs = focused === field.current || (isFirst && focused instanceof HTMLButtonElement);
      origin.current = isOurs ? focused : null;
    } else if (origin.current && [origin.current, document.body].includes(focused!)) {
      field.current?.focus();
    }
  }, [disabled, isFirst]);
  return field;
}

/** Handles a key press in a text field. Stops its event, so that it doesn't reach shortcuts and dialogs. */
export function handleFieldKey(
  event: KeyboardEvent,
  { onEnterPressed, allowEscapeKeyPassthrough }: FieldProps,
) {
  if (isEscapeKey(event) && allowEscapeKeyPassthrough) return;
  event.stopPropagation();
  // During the composition of a character, Enter confirms the character.
  if (!isEnterKey(event) || !onEnterPressed || event.nativeEvent.isComposing) return;
  event.preventDefault();
  onEnterPressed();
}

/**
 * Returns a padding that keeps the text from running under the button, which is only shown if there is a
 * text.
 */
export function buildEndPadding({ buttonEnd, value }: FieldProps): CSSProperties {
  return buttonEnd && value ? { paddingInlineEnd: '48px' } : {};
}

/** The position of the button at the end of a field. */
export function alignButtonEndAbsoluteButtonStyle(): CSSProperties {
  return {
    position: 'absolute',
    top: '50%',
    insetInlineEnd: 'var(--margins-md)',
    transform: 'translateY(-50%)',
  };
}
