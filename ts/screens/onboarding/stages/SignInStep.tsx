/*
 * Draws the login form with a number, a password and a button for a forgotten password. The parent
 * holds both texts, and Enter in either field calls the same `onEnter`. Only the masking of the
 * password is kept here.
 */
import { useState } from 'react';
import { EyeToggle, Field, Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { ErrorText } from '../kit/texts';
import styles from './stages.module.css';
import { ZeltolineField } from './ZeltolineField';

interface SignInStepProps {
  /**
   * Also decides the focus: an empty number puts it in the number field, and a number that is
   * already filled in puts it in the password field.
   */
  zeltoline: string;
  password: string;
  error?: string;
  /**
   * Receives text that `ZeltolineField` has cleaned: digits and single spaces, at most 14
   * characters.
   */
  onChangeZeltoline: (typed: string) => void;
  onChangePassword: (password: string) => void;
  onForgot: () => void;
  onEnter: () => void;
}

export function SignInStep(props: SignInStepProps) {
  const [isShown, setIsShown] = useState(false);
  return (
    <>
      <Header icon="dialpad" title="Log In" subtitle="Enter your Zeltoline and password." />
      <Group>
        <ZeltolineField
          value={props.zeltoline}
          onChange={props.onChangeZeltoline}
          hasAutofocus={!props.zeltoline}
          onEnter={props.onEnter}
        />
        <Field
          value={props.password}
          onChange={props.onChangePassword}
          placeholder="Password"
          hasAutofocus={Boolean(props.zeltoline)}
          isMasked={!isShown}
          trailing={<EyeToggle isShown={isShown} onClick={() => setIsShown(!isShown)} />}
          onEnter={props.onEnter}
        />
      </Group>
      <button type="button" className={styles.forgot} onClick={props.onForgot}>
        Forgot Password?
      </button>
      <ErrorText error={props.error} />
    </>
  );
}
