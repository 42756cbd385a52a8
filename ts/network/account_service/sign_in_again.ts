/**
 * Signs in to the account service if the account is on this computer already, so that only the password is
 * needed.
 */
import { parseZeltoline } from '../lines/zeltoline';
import { seedBytes } from './keys';
import { askForSalt, askForToken } from './log_in';
import { OFFLINE, readText } from './requests';
import { rememberZeltoAccount, zeltoAccount } from './stored_sign_in';

const NO_PASSWORD = 'Enter your password';
const REFUSED = "Couldn't sign in. Try again.";
const SIGNED_OUT = 'Log in to your Zelto App account first.';

/**
 * Signs in with Zeltoline and password. Returns an error text, or null on success. If `isOutdated` returns
 * true when the service has answered, does not sign in.
 */
export async function signInToZeltoAccount(
  typedLine: string,
  password: string,
  isOutdated = () => false,
): Promise<string | null> {
  const number = parseZeltoline(typedLine);
  if (!number) return 'Enter your Zeltoline (11 digits).';
  if (!password) return NO_PASSWORD;
  const seed = seedBytes();
  if (!seed) return 'Restore your account with your private key first.';
  const salted = await askForSalt(number);
  if (salted?.status === 404) return 'No account owns that Zeltoline.';
  if (!salted?.salt) return readText(salted?.body ?? null, 'detail') ?? OFFLINE;
  const answer = await askForToken(number, password, salted.salt, seed);
  if (!answer) return OFFLINE;
  const token = readText(answer.body, 'token');
  if (answer.status !== 200 || !token) return readText(answer.body, 'detail') ?? REFUSED;
  if (isOutdated()) return SIGNED_OUT;
  await rememberZeltoAccount(number, token);
  return null;
}

/** Checks the password before a payment. Returns an error text, or null on success. */
export async function confirmWithPassword(password: string): Promise<string | null> {
  const account = zeltoAccount();
  if (!account) return SIGNED_OUT;
  if (!password) return NO_PASSWORD;
  // The user may sign out, or sign in to another account, before the service answers.
  const isOutdated = () => zeltoAccount()?.zeltoline !== account.zeltoline;
  const problem = await signInToZeltoAccount(account.zeltoline, password, isOutdated);
  return problem === REFUSED ? 'Wrong password' : problem;
}
