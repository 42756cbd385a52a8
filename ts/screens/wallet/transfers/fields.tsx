import { type ComponentProps, useEffect, useId } from 'react';
import { parseKobo } from '../../../account/payments/amounts';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { onWalletViewChosenAgain } from '../wallet_state';
import styles from './transfers.module.css';

interface InputProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  /** Removes the characters that the field doesn't accept. */
  filter?: (text: string) => string;
  onChange: (text: string) => void;
  /** Focuses the field when the user chooses its view, even if the view is open already. */
  hasAutofocus?: boolean;
}

export function TextField({ label, ...input }: InputProps & { label: string }) {
  const id = useId();
  return (
    <>
      <label htmlFor={id}>{label}</label>
      <Input {...input} id={id} className={styles.field} spellCheck={false} />
    </>
  );
}

interface AmountFieldProps extends Pick<InputProps, 'onChange' | 'hasAutofocus' | 'readOnly'> {
  label?: string;
  value: string;
}

/** The field for an amount. Shows a hint if the amount is invalid. */
export function AmountField({ label = 'Amount', value, ...input }: AmountFieldProps) {
  const id = useId();
  return (
    <>
      <label htmlFor={id}>{label}</label>
      <label htmlFor={id} className={styles.amount}>
        ₦
        <Input
          {...input}
          id={id}
          className={focusVisibleDisabled}
          value={value}
          inputMode="decimal"
          placeholder="0"
          filter={text => text.replace(/[^\d.,]/g, '')}
        />
      </label>
      {/\d$/.test(value) && parseKobo(value) === null && (
        <small role="status">Write the amount like 1,500.50</small>
      )}
    </>
  );
}

function Input({ id = '', filter = text => text, onChange, hasAutofocus, ...input }: InputProps) {
  useEffect(() => {
    if (hasAutofocus) {
      return onWalletViewChosenAgain(() => document.getElementById(id)?.focus());
    }
  }, [id, hasAutofocus]);
  return (
    <input
      {...input}
      id={id}
      // biome-ignore lint/a11y/noAutofocus: the view begins here
      autoFocus={hasAutofocus}
      autoComplete="off"
      onChange={({ target }) => {
        const text = filter(target.value);
        if (text !== target.value) {
          // Keep the caret in its place. React would move it to the end, where the next digits would be added.
          const caret = filter(target.value.slice(0, target.selectionStart ?? undefined)).length;
          target.value = text;
          target.setSelectionRange(caret, caret);
        }
        onChange(text);
      }}
    />
  );
}
