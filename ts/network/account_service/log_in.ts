/** Logs in to the account service with Zeltoline, password and recovery words. */
import { fromBase64ToArray, fromUInt8ArrayToBase64 } from '../../util/string';
import { parseZeltoline } from '../lines/zeltoline';
import { accessKey, accountKey, seedOfPrivateKey } from './keys';
import { listSpellings, passwordBody, passwordProblem } from './passwords';
import { detail, OFFLINE, readText, type ServiceAnswer, safeJson } from './requests';

export interface AccountSignIn {
  token: string;
  /** The Zeltoline, 11 digits. */
  number: string;
  username?: string;
  vessaId?: string;
}

/**
 * With `needsKey`, the user has to enter the recovery words. An `error` beside it means that the entered
 * words are wrong.
 */
export type AccountLoginResult =
  AccountSignIn | { error: string; needsKey?: true } | { error?: undefined; needsKey: true };

const BAD_LINE = 'Enter your 11-digit Zeltoline';
const BAD_KEY = "That private key isn't valid. Check the 13 words.";
const WRONG_PASSWORD = 401;
const NO_ACCOUNT_KEY = new Uint8Array(32);

/** Logs in. Always needs the recovery words, because this computer restores the account with them. */
export async function logIn(
  typedLine: string,
  password: string,
  words?: string,
): Promise<AccountLoginResult> {
  const number = parseZeltoline(typedLine);
  if (!number) return { error: BAD_LINE };
  if (!password) return { error: 'Enter your password' };
  const seed = words ? seedOfPrivateKey(words) : null;
  if (words && !seed) return { error: BAD_KEY, needsKey: true };

  const salted = await askForSalt(number);
  if (!salted) return { error: OFFLINE };
  if (!salted.salt) return { error: detail(salted, 'No account owns that Zeltoline') };
  const answer = await askForToken(number, password, salted.salt, seed);
  if (!answer) return { error: OFFLINE };
  if (answer.status === 403) {
    if (!seed) return { needsKey: true };
    const error = detail(answer, "That private key doesn't belong to this Zeltoline");
    return { error, needsKey: true };
  }
  const signIn = readSignIn(answer, number);
  if (!signIn) return { error: detail(answer, 'Wrong Zeltoline or password') };
  return seed ? signIn : { needsKey: true };
}

export async function resetPassword(
  typedLine: string,
  words: string,
  newPassword: string,
): Promise<AccountLoginResult> {
  const number = parseZeltoline(typedLine);
  if (!number) return { error: BAD_LINE };
  const problem = passwordProblem(newPassword);
  if (problem) return { error: problem };
  const seed = seedOfPrivateKey(words);
  if (!seed) return { error: BAD_KEY };
  const answer = await safeJson({
    method: 'POST',
    path: '/account/reset',
    body: {
      number,
      account_key: fromUInt8ArrayToBase64(accountKey(seed)),
      ...(await passwordBody(newPassword)),
    },
  });
  if (!answer) return { error: OFFLINE };
  return readSignIn(answer, number) ?? { error: detail(answer, "Couldn't reset your password") };
}

/**
 * Asks the service for the salt with which the password is hashed. Returns null if the service does not
 * answer. `salt` is null if the service refuses.
 */
export async function askForSalt(
  number: string,
): Promise<(ServiceAnswer & { salt: Uint8Array | null }) | null> {
  const answer = await safeJson({ method: 'GET', path: `/account/prelogin/${number}` });
  const salt = answer?.status === 200 ? readText(answer.body, 'salt') : undefined;
  return answer && { ...answer, salt: salt ? readSalt(salt) : null };
}

export async function askForToken(
  number: string,
  password: string,
  salt: Uint8Array,
  seed: Uint8Array | null,
): Promise<ServiceAnswer | null> {
  let answer: ServiceAnswer | null = null;
  for (const spelling of listSpellings(password)) {
    answer = await safeJson({
      method: 'POST',
      path: '/account/login',
      body: {
        number,
        access_key: fromUInt8ArrayToBase64(await accessKey(spelling, salt)),
        account_key: fromUInt8ArrayToBase64(seed ? accountKey(seed) : NO_ACCOUNT_KEY),
      },
    });
    if (answer?.status !== WRONG_PASSWORD) break;
  }
  return answer;
}

function readSignIn({ status, body }: ServiceAnswer, number: string): AccountSignIn | null {
  const token = readText(body, 'token');
  if (status !== 200 || !token) return null;
  return {
    token,
    number,
    username: readText(body, 'username'),
    vessaId: readText(body, 'vessa_id'),
  };
}

/** Decodes a salt. Returns null if it has less than 8 bytes, which the hash function does not accept. */
function readSalt(base64: string): Uint8Array | null {
  try {
    const salt = fromBase64ToArray(base64);
    return salt.length >= 8 ? salt : null;
  } catch {
    return null;
  }
}
