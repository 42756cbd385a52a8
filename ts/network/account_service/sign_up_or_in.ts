import { logIn, resetPassword } from './log_in';
import { OFFLINE } from './requests';
import { type ClaimedLine, finishSignUp } from './sign_up';

/**
 * Signs up. If that fails, tries to log in: the answer to an earlier attempt may have been lost, and the name
 * and the Zeltoline are already ours. If the password was different then, resets it to the current one.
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
