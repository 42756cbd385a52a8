/**
 * Stores the sign-in to the account service. The user is signed in only if both the token and the Zeltoline
 * are stored.
 */
import { Storage } from '../../data/storage';
import { tell } from '../../shared/events';

const TOKEN_KEY = 'dudizuz-account-token';
const LINE_KEY = 'dudizuz-account-line';
const EXPIRED_TOKEN_KEY = 'dudizuz-account-expired-token';

interface StoredSignIn {
  token: string;
  /** 11 digits. */
  zeltoline: string;
}

export function zeltoAccount(): StoredSignIn | null {
  const token = Storage.get<string>(TOKEN_KEY);
  const zeltoline = Storage.get<string>(LINE_KEY);
  return token && zeltoline ? { token, zeltoline } : null;
}

/**
 * Stores the Zeltoline of a new account before the sign-up. The user needs it to log in if the application is
 * closed before the sign-in can be stored.
 */
export const rememberNewZeltoline = (zeltoline: string) => Storage.put(LINE_KEY, zeltoline);

/** Returns the stored Zeltoline, even if the user is not signed in. */
export const storedZeltoline = () => Storage.get<string>(LINE_KEY);

export async function rememberZeltoAccount(zeltoline: string, token: string): Promise<void> {
  await Storage.put(TOKEN_KEY, token);
  await Storage.put(LINE_KEY, zeltoline);
  tell('signedIn');
}

export async function signOutOfZeltoAccount(): Promise<void> {
  await Storage.remove(TOKEN_KEY);
  await Storage.remove(LINE_KEY);
}

/**
 * Marks the sign-in as expired. Keeps the Zeltoline, so that the user only has to enter the password again.
 */
export async function markAsExpired(token: string): Promise<void> {
  if (Storage.get(EXPIRED_TOKEN_KEY) !== token) await Storage.put(EXPIRED_TOKEN_KEY, token);
}

export function isSignInExpired(): boolean {
  const token = zeltoAccount()?.token;
  return Boolean(token) && Storage.get(EXPIRED_TOKEN_KEY) === token;
}
