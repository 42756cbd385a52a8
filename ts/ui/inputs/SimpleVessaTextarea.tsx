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

interface SimpleVessaTextareaProps extends FieldProps {
  /** If true, Enter calls `onEnterPressed` instead of starting a new line. */
  singleLine?: boolean;
}

/** A text field that grows with its text up to twelve lines. Longer texts scroll. */
export function SimpleVessaTextarea(props: SimpleVessaTextareaProps) {
  const { value, disabled, singleLine, padding = 'var(--margins-md)' } = props;
  const onEnterPressed = singleLine ? (props.onEnterPressed ?? (() => {})) : undefined;
  return (
    <InputFrame {...props}>
      <div className={styles.textareaBox} style={{ padding, ...buildEndPadding(props) }}>
        <textarea
          ref={useFieldFocus<HTMLTextAreaElement>(disabled, props.autoFocus)}
          className={`${styles.field} ${styles.textarea} ${focusVisibleDisabled}`}
          value={value}
          placeholder={disabled ? value : props.placeholder}
          aria-label={props.ariaLabel}
          maxLength={props.maxLength}
          data-testid={props.inputDataTestId}
          disabled={disabled}
          required={props.required}
          tabIndex={props.tabIndex}
          onChange={useUpdateInputValue(props.onValueChanged, disabled)}
          onKeyDown={event => handleFieldKey(event, { ...props, onEnterPressed })}
        />
      </div>
    </InputFrame>
  );
}
