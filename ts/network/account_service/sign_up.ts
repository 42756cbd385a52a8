/** Signs up in three steps: choose a free name, reserve a Zeltoline for it, set a password. */
import { generateMnemonic } from '../../identity/mnemonic';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { parseZeltoline } from '../lines/zeltoline';
import { accountKey, seedOfPrivateKey, vessaIdOfSeed, walletAddressOfSeed } from './keys';
import { askForSalt, logIn, resetPassword } from './log_in';
import { passwordBody, passwordProblem } from './passwords';
import { detail, OFFLINE, readText, safeJson } from './requests';

const ALREADY_YOURS = 'Your account already has this number. Use it to continue.';

/** A Zeltoline that the service reserves for us until we have signed up. */
export interface ClaimedLine {
  /** The Zeltoline, 11 digits. */
  number: string;
  username: string;
  /** What the service returned when it reserved the Zeltoline. Sent back unchanged when signing up. */
  hold: unknown;
  /** The 13 recovery words. */
  privateKey: string;
  /** The 16 bytes that the words encode. */
  seed: Uint8Array;
}

/**
 * Returns whether a name is free, or null if it is empty or the request fails. The name of `line` counts as free
 * if it is taken because we have signed up with it.
 */
export async function usernameAvailable(
  typedName: string,
  line?: ClaimedLine,
): Promise<{ free: boolean; reason?: string } | null> {
  const username = normalizeUsername(typedName);
  if (!username) return null;
  const path = `/account/username/${encodeURIComponent(username)}`;
  const answer = await safeJson({ method: 'GET', path });
  if (answer?.status !== 200) return null;
  const isOurs = async () => line?.username === username && (await isSignedUp(line));
  const free = Boolean(answer.body?.available) || (await isOurs());
  return { free, reason: readText(answer.body, 'reason') };
}

/** Returns true if an attempt to sign up with this number has succeeded, even if its answer was lost. */
async function isSignedUp({ number }: ClaimedLine): Promise<boolean> {
  return Boolean((await askForSalt(number))?.salt);
}

/** Reserves a Zeltoline. To get another number for the same recovery words, pass the former reservation. */
export async function claimLine(
  typedName: string,
  formerLine?: ClaimedLine | null,
): Promise<{ line: ClaimedLine } | { error: string }> {
  const username = normalizeUsername(typedName);
  const privateKey = formerLine?.privateKey ?? (await generateMnemonic());
  const seed = seedOfPrivateKey(privateKey);
  if (!seed) return { error: "Couldn't make your private key. Try again." };
  const answer = await safeJson({
    method: 'POST',
    path: '/account/line',
    body: {
      username,
      vessa_id: await vessaIdOfSeed(seed),
      evm_address: walletAddressOfSeed(seed),
    },
  });
  if (!answer) return { error: OFFLINE };
  const number = parseZeltoline(readText(answer.body, 'number'));
  const hold = answer.body?.hold;
  if (answer.status !== 200 || !number || !hold) {
    if (formerLine?.hold && (await isSignedUp(formerLine))) return { error: ALREADY_YOURS };
    return { error: detail(answer, "Couldn't get you a Zeltoline") };
  }
  return { line: { number, username, hold, privateKey, seed } };
}

export async function finishSignUp(
  line: ClaimedLine,
  password: string,
): Promise<{ token: string } | { error: string }> {
  const problem = passwordProblem(password);
  if (problem) return { error: problem };
  const answer = await safeJson({
    method: 'POST',
    path: '/account/signup',
    body: {
      number: line.number,
      hold: line.hold,
      account_key: fromUInt8ArrayToBase64(accountKey(line.seed)),
      ...(await passwordBody(password)),
    },
  });
  if (!answer) return { error: OFFLINE };
  const token = readText(answer.body, 'token');
  if (answer.status !== 200 || !token) {
    return { error: detail(answer, "Couldn't create your account") };
  }
  return { token };
}

/**
 * Signs up. If that fails, tries to log in: an earlier attempt may have succeeded although its answer was
 * lost. If that attempt used another password, replaces it by the current one.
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

function normalizeUsername(typedName: string): string {
  return typedName.trim().replace(/^@/, '').toLowerCase();
}
