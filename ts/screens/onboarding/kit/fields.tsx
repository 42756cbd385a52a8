import { type ChangeEvent, Fragment, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { Icon } from './Icon';
import styles from './kit.module.css';

/** A card of rows with lines between them. */
export function Group({ children }: { children: ReactNode[] | ReactNode }) {
  const rows = [children].flat().filter(Boolean);
  return (
    <div className={styles.group}>
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a card never change their places
        <Fragment key={index}>
          {index > 0 && <hr className={styles.separator} />}
          {row}
        </Fragment>
      ))}
    </div>
  );
}

interface FieldProps {
  value: string;
  onChange: (value: string) => void;
  /** Also the label for screen readers. */
  placeholder: string;
  isMasked?: boolean;
  prefix?: string;
  trailing?: ReactNode;
  /** Focuses this field when the stage opens. */
  hasAutofocus?: boolean;
  isMultiline?: boolean;
  /** Set while the value is being sent. */
  isReadOnly?: boolean;
  onEnter?: () => void;
}

export function Field(props: FieldProps) {
  const { value, placeholder, prefix, trailing, isMultiline, onEnter } = props;
  const input = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const common = {
    ref: input,
    value,
    placeholder,
    'aria-label': placeholder,
    'data-autofocus': props.hasAutofocus,
    readOnly: props.isReadOnly,
    spellCheck: false,
    autoComplete: 'off',
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      props.onChange(event.target.value),
    onKeyDown: (event: KeyboardEvent) => {
      if (!isEnterKey(event) || event.nativeEvent.isComposing) return;
      if (isMultiline || onEnter) event.preventDefault();
      onEnter?.();
    },
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only makes the field's target larger
    <div
      className={styles.field}
      onMouseDown={event => {
        if ((event.target as Element).closest('input, textarea, button')) return;
        event.preventDefault();
        input.current?.focus();
      }}
    >
      {prefix && <span className={styles.prefix}>{prefix}</span>}
      {isMultiline ? (
        <textarea {...common} />
      ) : (
        <input {...common} type={props.isMasked ? 'password' : 'text'} />
      )}
      {trailing}
    </div>
  );
}

/** The button that shows or hides a password. The Tab key skips it and moves from field to field. */
export function EyeToggle({ isShown, onClick }: { isShown: boolean; onClick: () => void }) {
  return (
    <button
      type="button"
      tabIndex={-1}
      className={styles.eye}
      aria-label={isShown ? 'Hide password' : 'Show password'}
      onClick={onClick}
    >
      <Icon name={isShown ? 'eyeOff' : 'eye'} />
    </button>
  );
}

export function CheckCircle({ isOn }: { isOn: boolean }) {
  return (
    <span className={styles.checkCircle} data-on={isOn}>
      {isOn && <Icon name="check" size={14} />}
    </span>
  );
}
