/*
 * Shows either the signed-in line with a button to sign out, or a form for the line and the
 * password. Two hooks decide which, not the result of `signIn`. The form also appears if a line is
 * stored but the user is no longer signed in, and then already contains that line. A problem with
 * signing in is shown at the password field, and also as a notice if the form can't be seen.
 */
import { useRef, useState } from 'react';
import { sanitizeHtmlTags, tr } from '../../../localization/locale_tools';
import { signInToZeltoAccount } from '../../../network/account_service/sign_in_again';
import { signOutOfZeltoAccount } from '../../../network/account_service/stored_sign_in';
import { prettyZeltoline } from '../../../network/lines/zeltoline';
import { VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../ui/panel_rows/PanelButton';
import { log } from '../../../util/logger';
import { runAction } from '../../actions/run_action';
import { useIsSignedIn, useOurZeltoline } from '../../common/hooks/use_zeltoline';
import styles from './account_section.module.css';

const TITLE = 'Zelto App account';

/** Signs in to the account service and out of it. Calls only work while the user is signed in. */
export function ZeltoAccountSection() {
  const storedLine = useOurZeltoline();
  // A stored line without a valid sign-in means that the session has ended. If no line is stored,
  // the form appears without that message.
  const isExpired = !useIsSignedIn() && storedLine !== undefined;
  const [typedLine, setTypedLine] = useState<string>();
  // Undefined means that nothing was typed yet, so the stored line fills the field. A field that
  // the user has emptied is '' and stays empty, since `??` only replaces null and undefined.
  const line = typedLine ?? storedLine ?? '';
  const [password, setPassword] = useState('');
  const [refusal, setRefusal] = useState<string | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  // The problem of the latest attempt goes before the message about the expired session. That
  // message is held back during an attempt, since `signIn` clears `refusal` when it starts.
  const error = refusal ?? (isExpired && !isBusy && 'Your session has expired. Sign in again.');
  // A ref, since a second click may come before `isBusy` disables the button.
  const isRunning = useRef(false);
  const form = useRef<HTMLDivElement>(null);

  // The user may leave the page while the request runs. The ref is then null, so `isSeen` is
  // undefined and the notice appears, as it does for a form that is hidden.
  const showProblem = (problem: string) => {
    setRefusal(problem);
    const isSeen = form.current?.checkVisibility({ visibilityProperty: true });
    const text = `${TITLE}: ${problem}`;
    if (!isSeen) ToastUtils.pushToastError('signInFailed', sanitizeHtmlTags(text));
  };
  const signIn = async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsBusy(true);
    setRefusal(null);
    try {
      // A refusal comes back as a text to show. Other failures are thrown, and are logged and
      // shown as an unknown error below.
      const problem = await signInToZeltoAccount(line, password);
      // The password is cleared only after a success, so that the user can correct it after a
      // refusal.
      if (problem) showProblem(problem);
      else setPassword('');
    } catch (failure) {
      log.error('the sign-in to the account service failed:', failure);
      showProblem(tr('errorUnknown'));
    } finally {
      // Both are reset in `finally`, so that a failure can't leave the form locked.
      isRunning.current = false;
      setIsBusy(false);
    }
  };
  // The button for signing out sets its own `buttonType` after spreading these, so its value wins.
  const button = { buttonColor: VessaButtonColor.PrimaryDark, buttonType: VessaButtonType.Solid };
  return (
    <>
      <PanelLabelWithDescription title={TITLE} />
      <PanelButtonGroup containerStyle={{ padding: 'var(--margins-lg)' }}>
        {storedLine && !isExpired ? (
          <div className={styles.account} dir="ltr">
            <p>Signed in as Zeltoline {prettyZeltoline(storedLine)}. Calls are ready.</p>
            <VessaButton
              {...button}
              buttonType={VessaButtonType.Outline}
              onClick={() => runAction(signOutOfZeltoAccount)}
            >
              Sign out
            </VessaButton>
          </div>
        ) : (
          <div ref={form} className={styles.account} dir="ltr">
            <p>Sign in with your Zeltoline and password to make and take calls on this computer.</p>
            <SimpleVessaInput
              placeholder="Your Zeltoline, e.g. 09 975 661 263"
              ariaLabel="Your Zeltoline"
              value={line}
              disabled={isBusy}
              allowEscapeKeyPassthrough
              onValueChanged={setTypedLine}
            />
            <SimpleVessaInput
              type="password"
              placeholder="Password"
              ariaLabel="Password"
              value={password}
              disabled={isBusy}
              providedError={error || undefined}
              allowEscapeKeyPassthrough
              onValueChanged={setPassword}
              onEnterPressed={signIn}
            />
            <VessaButton {...button} disabled={isBusy || !line || !password} onClick={signIn}>
              {isBusy ? 'Signing in…' : 'Sign in'}
            </VessaButton>
          </div>
        )}
      </PanelButtonGroup>
    </>
  );
}
