/*
 * Lays out the form that resets a password with the recovery words. The parent owns the typed
 * values and gets each change through a callback; only the visibility of the passwords is kept
 * here. The form itself checks nothing: `reset` compares the two passwords and refuses empty
 * fields.
 */
import { useState } from 'react';
import { EyeToggle, Field, Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { ErrorText } from '../kit/texts';
import { Strength } from './Strength';
import styles from './stages.module.css';
import { ZeltolineField } from './ZeltolineField';

interface ForgotStepProps {
  zeltoline: string;
  privateKey: string;
  password: string;
  confirm: string;
  error?: string;
  /** True while the form is being sent. */
  isReadOnly: boolean;
  onChangeZeltoline: (typed: string) => void;
  /**
   * Gets the text as typed. `Field` suppresses the Enter key in a multiline field, but pasted text
   * may still contain line breaks.
   */
  onChangePrivateKey: (privateKey: string) => void;
  onChangePassword: (password: string) => void;
  onChangeConfirm: (confirm: string) => void;
}

export function ForgotStep({ isReadOnly, ...props }: ForgotStepProps) {
  // One flag for both password fields, although only the first has the toggle, so that the user
  // can compare them. It starts as false on each mount, which masks the passwords again.
  const [isShown, setIsShown] = useState(false);
  return (
    <>
      <Header
        icon="lockReset"
        title="Reset Password"
        subtitle="Use your private key to choose a new password. Your other devices will be logged out."
      />
      <Group>
        <ZeltolineField
          value={props.zeltoline}
          onChange={props.onChangeZeltoline}
          isReadOnly={isReadOnly}
        />
        <Field
          value={props.privateKey}
          onChange={props.onChangePrivateKey}
          placeholder="Private key (13 words)"
          isMultiline
          isReadOnly={isReadOnly}
        />
      </Group>
      <div className={styles.gap} />
      <Group>
        <Field
          value={props.password}
          onChange={props.onChangePassword}
          placeholder="New Password"
          isMasked={!isShown}
          isReadOnly={isReadOnly}
          trailing={<EyeToggle isShown={isShown} onClick={() => setIsShown(!isShown)} />}
        />
        <Field
          value={props.confirm}
          onChange={props.onChangeConfirm}
          placeholder="Confirm Password"
          isMasked={!isShown}
          isReadOnly={isReadOnly}
        />
      </Group>
      <Strength password={props.password} />
      <ErrorText error={props.error} />
    </>
  );
}
