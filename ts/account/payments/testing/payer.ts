/**
 * Runs the wallet of one person in a separate process. Usage: payer.ts DEPLOYMENT FOLDER START SPEED
 *
 * The process has a clock that begins at START and runs SPEED times as fast as a real one, like the clock of
 * the test network. The time-outs of requests are not shortened.
 */

import { getCurrentRecoveryPhrase, saveRecoveryPhrase } from '../../../data/storage';
import { connectDatabase } from '../../../data/testing/connect_database';
import { signInToZeltoAccount } from '../../../network/account_service/sign_in_again';
import {
  type ClaimedLine,
  claimLine,
  finishSignUp,
} from '../../../network/account_service/sign_up';
import {
  rememberZeltoAccount,
  signOutOfZeltoAccount,
} from '../../../network/account_service/stored_sign_in';
import { connectTo } from '../../../network/testing/connect_client';
import { serveActions } from '../../../node/testing/remote_actions';
import { nairaBalance, nairaConfig } from '../naira_config';
import { listOpenPayments } from '../open_payments';
import { resumePayments } from '../resume_payments';
import { sendNaira } from '../send_naira';
import { startDeposit } from '../start_deposit';
import { nairaStatement } from '../statement';
import { withdrawNaira } from '../withdraw_naira';
import { makeFastClock } from './fast_clock';

const PASSWORD = 'correct horse';
const BANK = { code: '044', name: 'Harmattan Bank' };
/** The wallet's pause between two requests to the chain. */
const PAUSE_MS = 2000;

const [deployment, folder, start, speed] = process.argv.slice(2);
Date.now = makeFastClock(Number(start), Number(speed));
const { setTimeout: wait } = globalThis;
globalThis.setTimeout = ((run: () => void, ms?: number, ...args: []) =>
  wait(run, ms === PAUSE_MS ? ms / Number(speed) : ms, ...args)) as typeof setTimeout;
await connectDatabase(folder);
await connectTo(JSON.parse(deployment));

const getConfig = async () => (await nairaConfig()) ?? Promise.reject(new Error('no config'));

const actions = {
  /** Registers an account. Returns its new Zeltoline. */
  async signUp(username: string, formerLine?: ClaimedLine): Promise<string> {
    const claimed = await claimLine(username, formerLine);
    if ('error' in claimed) throw new Error(claimed.error);
    const { number, privateKey } = claimed.line;
    const signedUp = await finishSignUp(claimed.line, PASSWORD);
    // The service reserves a new Zeltoline for only some seconds of this test, whose clock is fast. On a busy
    // machine that can be too short, so try again.
    if ('error' in signedUp) return actions.signUp(username, claimed.line);
    await saveRecoveryPhrase(privateKey);
    await rememberZeltoAccount(number, signedUp.token);
    return number;
  },
  tellWords: getCurrentRecoveryPhrase,
  /** Sets up this device with the recovery words of an existing account. */
  restore: saveRecoveryPhrase,
  signIn: (line: string) => signInToZeltoAccount(line, PASSWORD),
  signOut: signOutOfZeltoAccount,
  deposit: startDeposit,
  countOpen: async () => listOpenPayments().length,
  send: async (line: string, kobo: number) => sendNaira(await getConfig(), line, kobo, () => {}),
  withdraw: async (kobo: number) =>
    withdrawNaira(await getConfig(), kobo, BANK, '0123456789', '', () => {}),
  async refresh() {
    await resumePayments();
    const config = await getConfig();
    return { balance: await nairaBalance(config), statement: await nairaStatement(config) };
  },
};
export type PayerActions = typeof actions;

serveActions(actions);
