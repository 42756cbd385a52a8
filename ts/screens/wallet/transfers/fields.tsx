import { type ComponentProps, useId } from 'react';
import { parseKobo } from '../../../account/payments/amounts';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import styles from './transfers.module.css';

interface TextFieldProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string;
  onChange: (text: string) => void;
  hasAutofocus?: boolean;
}

export function TextField({ label, onChange, hasAutofocus, ...input }: TextFieldProps) {
  const id = useId();
  return (
    <>
      <label htmlFor={id}>{label}</label>
      <input
        {...input}
        id={id}
        className={styles.field}
        // biome-ignore lint/a11y/noAutofocus: the view begins here
        autoFocus={hasAutofocus}
        autoComplete="off"
        spellCheck={false}
        onChange={event => onChange(event.target.value)}
      />
    </>
  );
}

interface AmountFieldProps {
  label?: string;
  value: string;
  onChange: (value: string) => void;
  hasAutofocus?: boolean;
}

/** The field for an amount. Shows a hint if the amount is invalid. */
export function AmountField({ label = 'Amount', value, onChange, hasAutofocus }: AmountFieldProps) {
  const id = useId();
  return (
    <>
      <label htmlFor={id}>{label}</label>
      <label className={styles.amount}>
        ₦
        <input
          id={id}
          className={focusVisibleDisabled}
          value={value}
          inputMode="decimal"
          placeholder="0"
          // biome-ignore lint/a11y/noAutofocus: the view begins here
          autoFocus={hasAutofocus}
          autoComplete="off"
          onChange={event => onChange(event.target.value.replace(/[^\d.,]/g, ''))}
        />
      </label>
      {/\d$/.test(value) && parseKobo(value) === null && (
        <small role="status">Write the amount like 1,500.50</small>
      )}
    </>
  );
}
