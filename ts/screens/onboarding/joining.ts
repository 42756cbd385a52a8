/**
 * What the buttons of the onboarding do for users who create a new account: choose a username, reserve a
 * number, sign up.
 */
import { startNewAccount } from '../../account/start_new_account';
import { passwordProblem } from '../../network/account_service/passwords';
import { claimLine, signUpOrIn } from '../../network/account_service/sign_up';
import { rememberNewZeltoline } from '../../network/account_service/stored_sign_in';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import type { Flow } from './flow';

/** The screen shows rolling digits for at least this long before the first number appears. */
const FIRST_DRAW_MS = 1300;

export function changeUsername(flow: Flow, username: string): void {
  const { line } = flow.state;
  const kept = line?.username === username ? line : undefined;
  flow.type({ username, isAvailable: false, line: kept });
}

export function continueUsername(flow: Flow): void {
  const { username, isAvailable } = flow.state;
  if (!isAvailable) return;
  flow.succeed({ title: 'Great choice', subtitle: `@${username}` }, () => flow.go('Spin'));
}

/**
 * Reserves a Zeltoline for the new account. If called again, reserves another one, but keeps the recovery
 * words.
 */
export function spin(flow: Flow): Promise<void> {
  const { username, line } = flow.state;
  return flow.work(['username'], async isWanted => {
    const [drawn] = await Promise.all([
      claimLine(username, line),
      line ? undefined : sleepFor(FIRST_DRAW_MS),
    ]);
    if ('error' in drawn) return drawn.error;
    if (isWanted()) flow.set({ line: drawn.line });
  });
}

export async function createAccount(flow: Flow): Promise<void> {
  const { password, confirm, line, isBusy } = flow.state;
  if (!password || !confirm || !line || isBusy) return;
  const problem = passwordProblem(password);
  if (password !== confirm) flow.set({ error: "Passwords don't match." });
  else if (problem) flow.set({ error: `${problem}.` });
  else {
    await flow.work([], async () => {
      await rememberNewZeltoline(line.number).catch(error =>
        log.error('[dudizuz onboarding] could not store the new Zeltoline', error),
      );
      const result = await signUpOrIn(line, password);
      if ('error' in result) return result.error;
      flow.set({ token: result.token, password: '', confirm: '' });
      const win = { title: 'Password set', subtitle: 'Your account is ready.' };
      flow.succeed(win, () => flow.go('Done'));
    });
  }
}

export async function getStarted(flow: Flow): Promise<void> {
  const { line, token, isDone } = flow.state;
  if (!line || !token || isDone) return;
  await flow.work([], async () => {
    try {
      await startNewAccount(line, token);
    } catch (error) {
      const reason = (error as Error).message;
      log.error('[dudizuz onboarding] sign-up registration failed', reason);
      return "Couldn't set up Zelto App on this computer. Try again.";
    }
    flow.openInbox();
  });
}
