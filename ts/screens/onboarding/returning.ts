/**
 * What the buttons of the onboarding do for users who already have an account: sign in, enter the recovery
 * key, reset the password.
 */
import { restoreAccount } from '../../account/restore_account';
import {
  type AccountLoginResult,
  logIn,
  resetPassword,
} from '../../network/account_service/log_in';
import { storedZeltoline } from '../../network/account_service/stored_sign_in';
import { log } from '../../util/logger';
import type { Flow, Win } from './flow';

/** Opens the login if an earlier sign-up may have succeeded, but was not finished on this computer. */
export function continueSignUp(flow: Flow): void {
  // Without a stored number the flow stays as it is. Otherwise the user only has to type the
  // password.
  const typedLine = storedZeltoline();
  if (typedLine) flow.set({ stage: 'SignIn', typedLine });
}

export async function signIn(flow: Flow): Promise<void> {
  const { typedLine, password } = flow.state;
  if (!typedLine.trim() || !password) return;
  await flow.work(['stage', 'typedLine', 'password'], async isWanted => {
    const result = await logIn(typedLine, password);
    // A result whose `error` has no message doesn't stop the login here: it goes on to `NeedKey`,
    // as a result with a token does. `restore` is stricter and turns such a result into its
    // refusal text.
    if ('error' in result && result.error) return result.error;
    if (!isWanted()) return;
    // Removes words from an earlier attempt, so that the next stage starts with an empty field.
    flow.set({ typedKey: '' });
    flow.go('NeedKey');
  });
}

export async function enterKey(flow: Flow): Promise<void> {
  const { typedLine, password, typedKey } = flow.state;
  if (!typedKey.trim()) return;
  await flow.work(['stage', 'typedKey'], async isWanted => {
    const result = await logIn(typedLine, password, typedKey);
    // Must come before `restore`, so that an answer nobody waits for any more doesn't put an
    // account on this computer.
    if (!isWanted()) return;
    const win = { title: 'Account restored', subtitle: 'Your Zeltoline is on this computer.' };
    return restore(flow, result, win, 'Wrong Zeltoline or password');
  });
}

export function forgetPassword(flow: Flow): void {
  flow.set({ typedKey: '', password: '', confirm: '' });
  flow.go('Forgot');
}

export async function reset(flow: Flow): Promise<void> {
  const { typedLine, typedKey, password, confirm, isBusy } = flow.state;
  // Checks `isBusy` itself, so that a second click can't send another reset while the first is
  // running.
  if (!typedLine.trim() || !typedKey.trim() || !password || isBusy) return;
  if (password !== confirm) {
    flow.set({ error: "Passwords don't match." });
    return;
  }
  // Takes no `isWanted`, unlike `enterKey`: the service may have changed the password already, so
  // the restore follows in any case.
  await flow.work([], async () => {
    const result = await resetPassword(typedLine, typedKey, password);
    const win = { title: 'Password reset', subtitle: "You're logged in." };
    return restore(flow, result, win, "Couldn't reset your password");
  });
}

/**
 * The common end of `enterKey` and `reset`. Returns the error to show, or undefined on success;
 * callers have to pass it on to `flow.work`.
 */
async function restore(
  flow: Flow,
  result: AccountLoginResult,
  win: Win,
  refusal: string,
): Promise<string | undefined> {
  // For example, an `error` of undefined after `enterKey` gives "Wrong Zeltoline or password",
  // while an error with its own message is shown unchanged.
  if (!('token' in result)) return result.error ?? refusal;
  flow.set({ isRestoring: true });
  try {
    // Reads the words from the current state, so they may be cleared only after this call.
    await restoreAccount(result, flow.state.typedKey);
  } catch (error) {
    log.error('[dudizuz onboarding] restore failed', (error as Error).message);
    return "Couldn't restore your account on this computer. Try again.";
  } finally {
    // Runs after a failure too, before the error is returned. The typed values are kept in that
    // case, so the user can try again.
    flow.set({ isRestoring: false });
  }
  flow.set({ password: '', confirm: '', typedKey: '' });
  flow.succeed(win, () => flow.openInbox());
}
