/** Tests the onboarding while the account service is slow, refuses requests or loses answers. */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { connectConversations } from '../../messaging/testing/connect_conversations';
import { usernameAvailable } from '../../network/account_service/sign_up';
import { listen } from '../../shared/events';
import { share } from '../../util/testing/share';
import { Flow } from './flow';
import { changeUsername, createAccount, getStarted, spin } from './joining';
import { continueSignUp, enterKey, signIn } from './returning';

/**
 * Long enough for a test to act while the request is still running.
 */
const SLOW = { delayMs: 100 };

/**
 * All tests use this one client and its account service, so each test signs up with a username of
 * its own.
 */
const client = share(connectConversations, 'end');
let flow: Flow;

// Without this, a delay or refusal added by one test would also affect the next.
afterEach(() => client.network.faults.clear());
beforeEach(() => {
  flow = new Flow();
});

/**
 * Counts all requests since the client was created, so a test has to compare with an earlier
 * count.
 */
const countRequests = (what: string) =>
  client.network.requests.filter(request => request.what === what).length;

/**
 * Goes straight to the stage, without the availability check. The stage must be set before spin,
 * because an action belongs to the stage in which it starts.
 */
async function drawFor(username: string) {
  changeUsername(flow, username);
  flow.go('Spin');
  await spin(flow);
  return flow.state.line!;
}

test('if the user changes the username while a number is being reserved, ignores the number for the old username', async () => {
  const first = await drawFor('amaka');
  client.network.faults.add({ on: 'POST /account/line', ...SLOW });
  const before = countRequests('POST /account/line');
  const draw = spin(flow);
  // Returns at once, because the first draw is still running. That is why only one more request is
  // counted below.
  await spin(flow);
  flow.back();
  // The request is still running, but busy describes the current stage only. Back on Spin with the
  // same username, the flow is busy again.
  expect(flow.state.isBusy).toBe(false);
  flow.go('Spin');
  expect(flow.state).toMatchObject({ isBusy: true, line: first });
  await draw;
  expect(countRequests('POST /account/line')).toBe(before + 1);
  const { line } = flow.state;
  // Another draw changes the number but keeps the private key.
  expect(line).toMatchObject({ username: 'amaka', privateKey: first.privateKey });
  expect(line?.number).not.toBe(first.number);

  const late = spin(flow);
  flow.back();
  changeUsername(flow, 'amaka.o');
  flow.go('Spin');
  // Starts although the earlier draw hasn't ended, because the new username made that draw
  // unwanted.
  const wanted = spin(flow);
  await late;
  // The old answer has arrived by now. It must neither set a line nor end the busy state, which
  // belongs to the newer draw.
  expect(flow.state).toMatchObject({ isBusy: true, line: undefined });
  await wanted;
  expect(flow.state).toMatchObject({ isBusy: false, line: { username: 'amaka.o' } });
}, 60_000);

test("if the server's response to a sign-up was lost, the next attempt finishes the sign-up, even with another password", async () => {
  const { faults } = client.network;
  const line = await drawFor('bisi');
  flow.go('Password');
  const create = async (password: string) => {
    flow.type({ password, confirm: password });
    await createAccount(flow);
    return flow.state.error ?? flow.state.win?.title;
  };
  // The account service carries out the sign-up, but its answer never arrives. With the prelogin
  // refused as well, the attempt ends with a connection error, although the account exists.
  faults.add({ on: 'POST /account/signup', loseAnswer: true });
  const stop = faults.add({ on: 'GET /account/prelogin', refuse: true });
  const offline = "Couldn't reach Zelto App. Check your connection.";
  expect(await create('first password')).toBe(offline);
  // After a restart, the user can log in with the number.
  const nextFlow = new Flow();
  // The new flow shares no state with the old one, so the number must come from what the first
  // attempt stored.
  continueSignUp(nextFlow);
  expect(nextFlow.state).toMatchObject({ stage: 'SignIn', typedLine: line.number });
  stop();
  // The user's own name is not taken by somebody else.
  expect(await usernameAvailable('bisi', line)).toMatchObject({ free: true });
  expect(await usernameAvailable('bisi')).toMatchObject({ free: false });
  flow.go('Spin');
  await spin(flow);
  // The number now belongs to an account, so another draw shows an error and leaves the line as it
  // was.
  expect(flow.state).toMatchObject({ line, error: expect.stringContaining('already has') });
  flow.go('Password');
  expect(await create('second password')).toBe('Password set');
  // The passwords are removed from the state once the sign-up has succeeded.
  expect(flow.state).toMatchObject({ token: expect.any(String), password: '', confirm: '' });
});

test("if the user goes back during a login, ignores the server's response", async () => {
  const { number } = await drawFor('chidi');
  flow.go('Password');
  flow.type({ password: 'long enough', confirm: 'long enough' });
  await createAccount(flow);
  flow.finishWin();

  flow.go('SignIn');
  flow.type({ typedLine: number, password: 'long enough' });
  client.network.faults.add({ on: 'POST /account/login', ...SLOW });
  const login = signIn(flow);
  flow.back();
  await login;
  expect(flow.state).toMatchObject({ stage: 'Welcome', isBusy: false, error: undefined });
  // Going back didn't clear the number and the password, so the second login needs no typing.
  flow.go('SignIn');
  await signIn(flow);
  expect(flow.state.stage).toBe('NeedKey');
});

test('shows an error if the set-up on this computer fails, and opens the inbox when another attempt succeeds', async () => {
  let inboxes = 0;
  listen('inboxToOpen', () => {
    inboxes++;
  });
  let isBroken = true;
  // Makes the set-up on this computer fail for as long as isBroken is true, while the account
  // service keeps working.
  client.database.main.handle('set-opengroup-pruning', () => {
    if (isBroken) throw new Error('the disk is full');
  });
  const { number, privateKey } = await drawFor('dayo');
  flow.go('Password');
  flow.type({ password: 'long enough', confirm: 'long enough' });
  await createAccount(flow);
  flow.finishWin();
  await getStarted(flow);
  const failed = "Couldn't set up Zelto App on this computer. Try again.";
  expect(flow.state).toMatchObject({ stage: 'Done', isBusy: false, error: failed });
  isBroken = false;
  // Two calls at the same time and one after the end must open the inbox once in total.
  await Promise.all([getStarted(flow), getStarted(flow)]);
  await getStarted(flow);
  expect([flow.state.isDone, inboxes]).toEqual([true, 1]);

  // Restores the same account in a fresh flow. The listener remains, so the count of inboxes goes
  // on from 1.
  flow = new Flow();
  flow.go('NeedKey');
  flow.type({ typedLine: number, password: 'long enough', typedKey: privateKey });
  isBroken = true;
  await enterKey(flow);
  const notRestored = "Couldn't restore your account on this computer. Try again.";
  // The typed key survives the failure, so the user can try again without entering it a second
  // time.
  expect(flow.state).toMatchObject({
    isRestoring: false,
    error: notRestored,
    typedKey: privateKey,
  });
  isBroken = false;
  await enterKey(flow);
  expect([flow.state.win?.title, inboxes]).toEqual(['Account restored', 1]);
  flow.finishWin();
  // The inbox opens when the success message finishes, not when the restore does. The message then
  // stays, because finishWin doesn't remove it once isDone is set.
  expect([flow.state.win?.title, inboxes]).toEqual(['Account restored', 2]);
});
