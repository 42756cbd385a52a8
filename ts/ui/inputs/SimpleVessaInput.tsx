import type { HTMLInputTypeAttribute } from 'react';
import { focusVisibleDisabled } from '../buttons/focus_visible';
import {
  buildEndPadding,
  type FieldProps,
  handleFieldKey,
  InputFrame,
  useFieldFocus,
  useUpdateInputValue,
} from './InputFrame';
import styles from './inputs.module.css';

interface SimpleVessaInputProps extends FieldProps {
  type?: HTMLInputTypeAttribute;
  centerText?: boolean;
}

export function SimpleVessaInput(props: SimpleVessaInputProps) {
  const { disabled, padding = 'var(--margins-lg)', centerText } = props;
  const look = { padding, textAlign: centerText ? ('center' as const) : undefined };
  return (
    <InputFrame {...props}>
      <input
        ref={useFieldFocus<HTMLInputElement>(disabled, props.autoFocus)}
        className={`${styles.field} ${focusVisibleDisabled}`}
        style={{ ...look, ...buildEndPadding(props) }}
        type={props.type ?? 'text'}
        value={props.value}
        placeholder={props.placeholder}
        aria-label={props.ariaLabel}
        maxLength={props.maxLength}
        data-testid={props.inputDataTestId}
        disabled={disabled}
        required={props.required}
        tabIndex={props.tabIndex}
        onChange={useUpdateInputValue(props.onValueChanged, disabled)}
        onKeyDown={event => handleFieldKey(event, props)}
      />
    </InputFrame>
  );
}

/** A text field with the padding for dialogs. */
export function ModalSimpleVessaInput(props: SimpleVessaInputProps) {
  return <SimpleVessaInput {...props} padding="var(--margins-sm) var(--margins-md)" />;
}
