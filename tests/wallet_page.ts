/** Functions in the main window for tests that need a Zeltoline, such as those of the wallet and of calls. */
import './inbox_page';
import { getCurrentRecoveryPhrase } from '../ts/data/storage';
import { type ClaimedLine, claimLine, finishSignUp } from '../ts/network/account_service/sign_up';
import { rememberZeltoAccount } from '../ts/network/account_service/stored_sign_in';
import { tell } from '../ts/shared/events';

/**
 * Registers the account with this username at the account service. Returns its new Zeltoline (an 11-digit
 * number).
 */
async function openAccount(username: string, password: string): Promise<string> {
  const former = { privateKey: getCurrentRecoveryPhrase() } as ClaimedLine;
  const claimed = await claimLine(username, former);
  if ('error' in claimed) throw new Error(claimed.error);
  const signedUp = await finishSignUp(claimed.line, password);
  if ('error' in signedUp) throw new Error(signedUp.error);
  await rememberZeltoAccount(claimed.line.number, signedUp.token);
  return claimed.line.number;
}

declare global {
  interface Window {
    openAccount: typeof openAccount;
    /** Makes the wallet load the balance and the statement again. */
    refreshWallet(): void;
  }
}

window.openAccount = openAccount;
window.refreshWallet = () => tell('paymentEnded');
