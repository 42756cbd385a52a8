import { logIn, resetPassword } from './log_in';
import { OFFLINE } from './requests';
import { type ClaimedLine, finishSignUp } from './sign_up';

/**
 * An answer may get lost after the account was made, and the next try is refused since name and line are
 * taken: by us. So whoever fails to sign up tries to get in, if need be with the password of this try.
 */
export async function signUpOrIn(
  line: ClaimedLine,
  password: string,
): Promise<{ token: string } | { error: string }> {
  const { number, privateKey } = line;
  const signedUp = await finishSignUp(line, password);
  if ('token' in signedUp) return signedUp;
  const loggedIn = await logIn(number, password, privateKey);
  if ('token' in loggedIn) return loggedIn;
  if (loggedIn.error === OFFLINE) return signedUp;
  const renewed = await resetPassword(number, privateKey, password);
  return 'token' in renewed ? renewed : signedUp;
}
