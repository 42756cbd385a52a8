/*
 * Draws the fields for a new password and its confirmation, with a strength meter and an error
 * below. The parent owns both texts and decides what Enter does. The only state kept here is
 * whether the passwords are readable.
 */
import { useState } from 'react';
import { EyeToggle, Field, Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { Icon } from '../kit/Icon';
import { ErrorText } from '../kit/texts';
import { Strength } from './Strength';

interface PasswordStepProps {
  password: string;
  /**
   * Gets a check mark once it isn't empty and equals `password`. A mismatch only leaves the mark
   * out; it doesn't block `onEnter`.
   */
  confirm: string;
  error?: string;
  /** True while the password is being sent. */
  isReadOnly: boolean;
  onChangePassword: (password: string) => void;
  onChangeConfirm: (confirm: string) => void;
  onEnter: () => void;
}

export function PasswordStep(props: PasswordStepProps) {
  const { password, confirm, error, isReadOnly, onEnter } = props;
  const [isShown, setIsShown] = useState(false);
  // Shared by both fields, so the single eye button in the first field shows or masks both, and
  // both lock together.
  const common = { isMasked: !isShown, isReadOnly, onEnter };
  return (
    <>
      <Header
        icon="lock"
        title="Create a Password"
        subtitle="You'll use your Zeltoline and this password to log in."
      />
      <Group>
        <Field
          {...common}
          value={password}
          onChange={props.onChangePassword}
          placeholder="Password"
          hasAutofocus
          trailing={<EyeToggle isShown={isShown} onClick={() => setIsShown(!isShown)} />}
        />
        <Field
          {...common}
          value={confirm}
          onChange={props.onChangeConfirm}
          placeholder="Confirm Password"
          trailing={
            confirm && confirm === password && <Icon name="check" color="var(--zl-success)" />
          }
        />
      </Group>
      <Strength password={password} />
      <ErrorText error={error} />
    </>
  );
}
