/** Tests signing up and logging in with the account service of the local network. */
import { createECDH, createHmac } from 'node:crypto';
import { keccak_256 } from '@noble/hashes/sha3.js';
import sodium from 'libsodium-wrappers-sumo';
import mapValues from 'lodash/mapValues.js';
import { afterEach, expect, test, vi } from 'vitest';
import { saveRecoveryPhrase } from '../../data/storage';
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { share } from '../../util/testing/share';
import {
  cachedZeltoline,
  refreshZeltolineIdentity,
  zeltolineIdentityOf,
} from '../lines/line_identity';
import { vessaIdForZeltoline, walletAddressForZeltoline } from '../lines/line_registry';
import { connectNetwork } from '../testing/connect_network';
import { zeltoCallRelays } from './call_relays';
import { accessKey, accountKey, vessaIdOfSeed, walletAddressOfSeed } from './keys';
import { logIn, resetPassword } from './log_in';
import { OFFLINE, safeJson, TOO_MANY_REQUESTS } from './requests';
import { readServiceTime } from './service_time';
import { confirmWithPassword, signInToZeltoAccount } from './sign_in_again';
import { type ClaimedLine, claimLine, finishSignUp, usernameAvailable } from './sign_up';
import { rememberZeltoAccount, signOutOfZeltoAccount, zeltoAccount } from './stored_sign_in';

/**
 * Long enough and not made of numbers only, so it passes both checks that `finishSignUp` makes
 * before it accepts a password.
 */
const PASSWORD = 'correct horse';
/**
 * Thirteen words that pass as a recovery phrase but belong to no account of these tests. This
 * reaches the check for the owner, whereas a single 'abbey' is already refused as malformed.
 */
const OTHER_WORDS = 'abbey '.repeat(13);

const client = share(connectNetwork, 'stop');
// A fault without `times` has no count that ends it. Without this, the refused username checks of
// one test could disturb the next.
afterEach(() => client.network.faults.clear());

/**
 * Read it before and after a step and compare the difference, because the requests of earlier
 * steps are counted too.
 */
const countRequests = () => client.network.requests.length;

/**
 * Throws the error of a refused claim, so that a test stops here and not later at a missing line.
 * With `former`, the claim replaces an earlier one.
 */
async function claim(username: string, former?: ClaimedLine): Promise<ClaimedLine> {
  const claimed = await claimLine(username, former);
  if ('error' in claimed) throw new Error(claimed.error);
  return claimed.line;
}

/**
 * Claims a line and completes it with `PASSWORD`. The returned line holds the seed and the
 * recovery words, which tests need to log in or to compute the account's id. Use a new username
 * for each call, since a taken one makes `claim` throw.
 */
async function signUp(username: string): Promise<ClaimedLine> {
  const line = await claim(username);
  expect(await finishSignUp(line, PASSWORD)).toEqual({ token: expect.any(String) });
  return line;
}

test('signs up with a reserved Zeltoline, under which others can then find the account and its wallet', async () => {
  expect(await usernameAvailable(' @Amaka')).toEqual({ free: true });
  // The space, the @ and the capital are ignored: the name is later reported as taken under
  // 'amaka'.
  const first = await claim(' @Amaka');
  const line = await claim('amaka', first);
  // Claiming again with the former line changes only the number and its hold. The seed and the
  // recovery words stay, so words that the user has already written down remain right.
  expect(line).toEqual({ ...first, number: line.number, hold: line.hold });
  expect(line.number).not.toBe(first.number);
  // A claimed number is only reserved. Others can't find it until the sign-up is finished.
  expect(await vessaIdForZeltoline(line.number)).toBeNull();

  for (const [password, error] of [
    ['1234567', 'Use at least 8 characters'],
    ['12345678', "Don't use only numbers"],
  ]) {
    // The second password has exactly 8 characters, so it passes the check of the length and fails
    // for its digits. Neither refusal uses up the claim, because the same line is accepted
    // afterwards.
    expect(await finishSignUp(line, password)).toEqual({ error });
  }
  expect(await finishSignUp(line, PASSWORD)).toEqual({ token: expect.any(String) });
  const id = await vessaIdOfSeed(line.seed);
  expect(await vessaIdForZeltoline(line.number)).toBe(id);
  expect(await walletAddressForZeltoline(line.number)).toBe(walletAddressOfSeed(line.seed));
  expect(await usernameAvailable('amaka')).toEqual({
    free: false,
    reason: '@amaka is already taken',
  });
  expect(await claimLine('amaka')).toEqual({ error: '@amaka is already taken' });
});

test('logs in only if the Zeltoline, the password and the recovery words are all correct', async () => {
  const { number, privateKey, seed } = await signUp('bisi');
  // Capitals and line breaks between the words must not matter, as they may come from pasted text.
  const typed = privateKey.toUpperCase().replaceAll(' ', '\n ');
  const signedIn = {
    number,
    username: 'bisi',
    vessaId: await vessaIdOfSeed(seed),
    token: expect.any(String),
  };
  const badKey = "That private key isn't valid. Check the 13 words.";
  const othersKey = "That private key doesn't belong to this Zeltoline";
  // The rows also fix the order of the checks. A wrong password is reported without `needsKey`, so
  // the recovery words are only asked for once the password is right.
  for (const [line, password, words, result] of [
    ['1234', PASSWORD, '', { error: 'Enter your 11-digit Zeltoline' }],
    [number, '', '', { error: 'Enter your password' }],
    [number, PASSWORD, 'abbey', { error: badKey, needsKey: true }],
    ['09000000000', PASSWORD, '', { error: 'No account owns that Zeltoline' }],
    [number, 'wrong', '', { error: 'Wrong Zeltoline or password' }],
    [number, PASSWORD, '', { needsKey: true }],
    [number, PASSWORD, OTHER_WORDS, { error: othersKey, needsKey: true }],
    [number, PASSWORD, typed, signedIn],
  ] as const) {
    expect(await logIn(line, password, words)).toEqual(result);
  }
  // The words are well formed but give the key of another account, so the service refuses them and
  // the right words still work afterwards.
  expect(await resetPassword(number, OTHER_WORDS, 'new password')).toEqual({
    error: "Couldn't reset your password",
  });
  expect(await resetPassword(number, typed, 'new password')).toEqual(signedIn);
  // The old password must stop working as soon as the new one is set.
  expect(await logIn(number, PASSWORD, typed)).toMatchObject({ error: expect.any(String) });
  expect(await logIn(number, 'new password', typed)).toEqual(signedIn);
});

test('reports time-outs and refusals of the account service', async () => {
  const { faults } = client.network;
  faults.add({ on: 'POST /account/line', refuse: true, times: 1 });
  expect(await claimLine('chidi')).toEqual({ error: OFFLINE });
  // An error text in a JSON answer is passed on to the user, unlike a refused connection, which
  // becomes `OFFLINE`.
  faults.add({ on: 'POST /account/line', status: 503, body: { error: 'Full' }, times: 1 });
  expect(await claimLine('chidi')).toEqual({ error: 'Full' });
  faults.add({ on: 'GET /account/username', status: 500 });
  // Null means that the answer is unknown, which differs from a name that is taken.
  expect(await usernameAvailable('chidi')).toBeNull();

  const line = await claim('chidi');
  // The service carries out the sign-up, but its answer gets lost. `OFFLINE` therefore does not
  // prove that nothing happened, and the login below finds the account.
  faults.add({ on: 'POST /account/signup', loseAnswer: true });
  expect(await finishSignUp(line, PASSWORD)).toEqual({ error: OFFLINE });
  expect(await logIn(line.number, PASSWORD, line.privateKey)).toMatchObject({ username: 'chidi' });
});

test.each([
  ['the login page of a public Wi-Fi', { status: 200, body: '<html>Log in</html>' }],
  ['the error page of a failing server', { status: 502, body: '<html>Bad gateway</html>' }],
])('does not mistake %s for a refusal of the account service', async (_, fault) => {
  // The status makes the username differ between the two runs: gozie200 and gozie502.
  const { number, privateKey, seed } = await signUp(`gozie${fault.status}`);
  const id = await vessaIdOfSeed(seed);
  await saveRecoveryPhrase(privateKey);
  // Without a stored sign-in, `zeltoCallRelays` would return an empty list before it sends a
  // request, and the fault would go untested.
  await rememberZeltoAccount(number, 'a token');
  client.network.faults.add(fault);
  expect(await usernameAvailable('chidi')).toBeNull();
  expect(await logIn(number, PASSWORD, privateKey)).toEqual({ error: OFFLINE });
  expect(await confirmWithPassword(PASSWORD)).toBe(OFFLINE);
  // Must reject and not return an empty list, which would look as if there were no relays.
  await expect(zeltoCallRelays()).rejects.toThrow();
  await expect(zeltolineIdentityOf(id)).rejects.toThrow();
  // The next test expects to start signed out.
  await signOutOfZeltoAccount();
});

test('signs in without the recovery words if the account is on this computer', async () => {
  const { number, privateKey } = await signUp('dayo');
  // Signing up alone does not store a sign-in.
  expect(await confirmWithPassword(PASSWORD)).toBe('Log in to your Zelto App account first.');
  await saveRecoveryPhrase(privateKey);
  expect(await signInToZeltoAccount('09000000000', PASSWORD)).toBe(
    'No account owns that Zeltoline.',
  );
  expect(await signInToZeltoAccount(number, '')).toBe('Enter your password');
  expect(await signInToZeltoAccount(number, PASSWORD)).toBeNull();
  const { token } = zeltoAccount()!;
  expect(await confirmWithPassword('wrong')).toBe('Wrong password');
  // A wrong password leaves the stored sign-in and its token as they were.
  expect(zeltoAccount()).toEqual({ token, zeltoline: number });
  expect(await confirmWithPassword(PASSWORD)).toBeNull();
  expect(zeltoAccount()?.token).not.toBe(token);

  // The body has no error text, so the message has to come from the status.
  client.network.faults.add({ on: 'POST /account/login', status: 429, body: {} });
  expect(await confirmWithPassword(PASSWORD)).toBe(TOO_MANY_REQUESTS);
  expect(await logIn(number, PASSWORD, privateKey)).toEqual({ error: TOO_MANY_REQUESTS });

  // The user signs out while the password is being checked.
  client.network.faults.clear();
  client.network.faults.add({
    on: 'POST /account/login',
    delayMs: 1,
    times: 1,
    // Starts the sign-out while the login request is under way. `void` discards the promise, so
    // the condition itself is false.
    when: () => Boolean(void signOutOfZeltoAccount()),
  });
  expect(await confirmWithPassword(PASSWORD)).toBe('Log in to your Zelto App account first.');
  // The late answer to the right password must not bring back the sign-in that the user has just
  // ended.
  expect(zeltoAccount()).toBeNull();
  expect(await signInToZeltoAccount(number, PASSWORD)).toBeNull();
});

test('accepts a password with accents, whichever way the keyboard encodes them', async () => {
  const { number, privateKey, seed } = await signUp('ebun');
  // Both look the same on screen but consist of different code points, so their hashes differ
  // unless the password is normalised.
  const [composed, decomposed] = ['NFC', 'NFD'].map(form => 'pọ́tọ̀ ilé'.normalize(form));
  const expectBothRight = async () => {
    for (const password of [composed, decomposed]) {
      expect(await logIn(number, password, privateKey)).toMatchObject({ number });
    }
  };
  await resetPassword(number, privateKey, decomposed);
  await expectBothRight();
  // Former versions hashed the password without normalising it.
  const salt = new Uint8Array(16);
  const keys = {
    account_key: accountKey(seed),
    salt,
    access_key: await accessKey(decomposed, salt),
  };
  const body = { number, ...mapValues(keys, fromUInt8ArrayToBase64) };
  // Sends the request directly, because `resetPassword` would compute the hash itself.
  await safeJson({ method: 'POST', path: '/account/reset', body });
  await expectBothRight();
});

test('returns the servers that forward calls, and signs the user out if the service no longer accepts the sign-in', async () => {
  const { accountService, faults } = client.network;
  const relay = { username: 'name', password: 'secret' };
  const [urls, urlsWithIps] = [['turn:relay.test'], ['turn:127.0.0.1']];
  // The host name is the text 'null', not the value. `listForms` turns it into undefined, which
  // `toEqual` treats like a missing property.
  accountService.relays.push({ ...relay, urls, urlsWithIps, hostname: 'null' });
  // Needs a stored account, and this test has not signed in yet, so it relies on the sign-in that
  // an earlier test leaves. One listed relay gives two entries, the one with IP addresses first.
  expect(await zeltoCallRelays()).toEqual([
    { ...relay, urls: urlsWithIps },
    { ...relay, urls },
  ]);

  const on = 'GET /calling/relays';
  faults.add({ on, status: 401 });
  const answer = faults.hold({ on });
  // Not awaited: the function reads the old token before it first waits, and the held answer gives
  // time to store a newer one.
  const refused = zeltoCallRelays();
  await rememberZeltoAccount('09000000001', 'a newer token');
  answer();
  expect(await refused).toEqual([]);
  expect(zeltoAccount()?.token).toBe('a newer token');
  // Now the refused token is the stored one, so the same 401 signs the user out.
  expect(await zeltoCallRelays()).toEqual([]);
  expect(zeltoAccount()).toBeNull();
});

test('zeltolineIdentityOf returns a Zeltoline only if the blockchain confirms that it belongs to the account', async () => {
  const { number, seed } = await signUp('efe');
  const id = await vessaIdOfSeed(seed);
  const { accountService, faults } = client.network;
  accountService.accounts.giveEliteLine(number, '28000000001');
  const other = await vessaIdOfSeed((await signUp('femi')).seed);
  // The service names a Zeltoline that belongs to somebody else. The chain does not confirm it, so
  // the result is null.
  faults.add({ on: 'GET /zeltoline/vessa', status: 200, body: { number }, times: 1 });
  expect(await zeltolineIdentityOf(other)).toBeNull();
  faults.add({ on: 'POST /evm', refuse: true, times: 1 });
  // An unreachable chain must reject, since null would mean that the account has no Zeltoline. The
  // failure is not kept either: the next lookup asks again.
  await expect(zeltolineIdentityOf(id)).rejects.toThrow();

  const before = countRequests();
  const identity = {
    zeltoline: number,
    username: 'efe',
    eliteLine: '28000000001',
    eliteActive: true,
  };
  // Both start before either has an answer, and the capitals make no difference, so they share one
  // set of requests.
  const lookups = [zeltolineIdentityOf(id), zeltolineIdentityOf(id.toUpperCase())];
  expect(await Promise.all(lookups)).toEqual([identity, identity]);
  // One request to the account service, and two to the chain for each of the account's two Zeltolines.
  expect(countRequests()).toBe(before + 5);
  // The null result is remembered as well, so neither call sends a request.
  expect([await zeltolineIdentityOf(other), cachedZeltoline(id)]).toEqual([null, number]);
  expect(countRequests()).toBe(before + 5);

  const changed: string[] = [];
  const stopListening = listen('lineChanged', accountId => changed.push(accountId));
  faults.add({ on: 'GET /zeltoline/vessa', status: 503, times: 1 });
  await expect(refreshZeltolineIdentity(id)).rejects.toThrow();
  // A failed refresh keeps the former Zeltoline and tells no listener, as `changed` later holds a
  // single entry.
  expect(cachedZeltoline(id)).toBe(number);
  // The service answers that the account no longer has a Zeltoline.
  faults.add({ on: 'GET /zeltoline/vessa', status: 404, times: 1 });
  expect(await refreshZeltolineIdentity(id)).toBeNull();
  expect([cachedZeltoline(id), changed]).toEqual([undefined, [id]]);
  stopListening();
});

test('ignores the date of an answer if the computer has slept before reading it', async () => {
  // Keeps the real function, because the mock would otherwise call itself without end.
  const { now } = Date;
  client.network.faults.add({ on: 'GET /account/username', delayMs: 100 });
  const answer = usernameAvailable('gift');
  // The request is already under way when the clock jumps ahead by an hour, as it does after
  // sleep. The date in the answer is then an hour behind, and using it would put `readServiceTime`
  // far outside the permitted minute.
  vi.spyOn(Date, 'now').mockImplementation(() => now() + DURATION.HOURS);
  await answer;
  expect(Math.abs(readServiceTime() - Date.now())).toBeLessThan(DURATION.MINUTES);
  vi.restoreAllMocks();
});

test('computes the same wallet address and password hash as other cryptography libraries', async () => {
  // 16 bytes, because the seed also serves as the salt below, and libsodium requires a salt of
  // that length.
  const seed = new Uint8Array(16).fill(7);
  const key = createHmac('sha256', 'zelto-wallet-key-v1').update(seed).digest();
  const curve = createECDH('secp256k1');
  curve.setPrivateKey(key);
  // The uncompressed public key has 65 bytes. The first only marks the format and is not hashed.
  // The address is the last 20 bytes of the hash.
  const address = keccak_256(curve.getPublicKey().subarray(1)).subarray(-20);
  expect(walletAddressOfSeed(seed)).toBe(`0x${Buffer.from(address).toString('hex')}`);
  // libsodium expects bytes: 19,456 KiB are 19,922,944 bytes.
  const [memory, algorithm] = [19_456 * 1024, sodium.crypto_pwhash_ALG_ARGON2ID13];
  const hash = sodium.crypto_pwhash(64, 'password', seed, 2, memory, algorithm);
  // The access key is the second half of a 64-byte hash. Asking for 32 bytes would not give the
  // same result, because Argon2 mixes the output length into the hash.
  expect(await accessKey('password', seed)).toEqual(hash.subarray(32));
});
