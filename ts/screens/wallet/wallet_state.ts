/** Stores the wallet's data and its open view, so that both are still there when the user comes back. */
import { useSyncExternalStore } from 'react';
import {
  type NairaBalance,
  type NairaConfig,
  nairaBalance,
  nairaConfig,
  storedNairaBalance,
} from '../../account/payments/naira_config';
import { BUSY, UNAVAILABLE } from '../../account/payments/naira_result';
import { resumePayments } from '../../account/payments/resume_payments';
import { currentStatement, nairaStatement } from '../../account/payments/statement';
import type { StatementEntry } from '../../account/payments/statement_entries';
import { listen } from '../../shared/events';
import { createSharedState } from '../../ui/shared_state';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

interface WalletState {
  /** Describes the naira token of the wallet. It is only loaded once. */
  cfg: NairaConfig | null;
  balance: NairaBalance | null;
  /** Newest first. Null until the first statement has been loaded. */
  entries: StatementEntry[] | null;
  /** Why the last refresh failed, or null. */
  error: string | null;
  /** True if the last refresh failed because the user is not signed in. */
  needsSignIn: boolean;
  loading: boolean;
}

export type WalletView = 'transactions' | 'add' | 'receive' | 'send' | 'withdraw';

const wallet = createSharedState<WalletState>({
  cfg: null,
  balance: null,
  entries: null,
  error: null,
  needsSignIn: false,
  loading: false,
});
const view = createSharedState<WalletView>('transactions');

export const setWalletView = view.set;
/**
 * Calls the listener each time the user chooses the view that is open already. Returns a function that removes
 * it.
 */
export function onWalletViewChosenAgain(listener: () => void): () => void {
  const open = view.get();
  return view.subscribe(() => {
    if (view.get() === open) listener();
  });
}
export const useWalletView = view.useValue;
export const useWallet = () => useSyncExternalStore(subscribeToWallet, wallet.get);

const showCurrentStatement = () => {
  const known = wallet.get();
  const entries = currentStatement();
  if (known.entries || entries.length > 0) wallet.set({ ...known, entries });
};
const refreshIfKnown = () => {
  if (wallet.get().cfg) void refreshWallet();
};
listen('paymentsChanged', showCurrentStatement);
listen('paymentEnded', () => {
  showCurrentStatement();
  refreshIfKnown();
});
listen('signedIn', refreshIfKnown);

const LOOK_PERIOD = 15 * DURATION.SECONDS;
let subscribers = 0;
let lookTimer: ReturnType<typeof setInterval> | undefined;
/**
 * When the balance was last checked, as returned by `performance.now()`. The computer's clock could be
 * changed in between.
 */
let lastLook = Number.NEGATIVE_INFINITY;
/** The balance that was shown at the last check. */
let lastKobo: number | undefined;

/**
 * Calls the listener when the wallet's data change. As long as there is a listener, that is, while the wallet
 * is on the screen, also checks for incoming money.
 */
function subscribeToWallet(listener: () => void): () => void {
  const unsubscribe = wallet.subscribe(listener);
  if (subscribers++ === 0) {
    lookTimer = setInterval(lookForChanges, LOOK_PERIOD);
    window.addEventListener('focus', lookForChanges);
    void lookForChanges();
  }
  return () => {
    unsubscribe();
    if (--subscribers > 0) return;
    clearInterval(lookTimer);
    window.removeEventListener('focus', lookForChanges);
  };
}

/**
 * Requests only the balance, and refreshes everything if it has changed. Refreshes once more at the next
 * check, because the service may list a payment later than the chain. Always refreshes if the last refresh
 * failed or a withdrawal is pending.
 */
async function lookForChanges(): Promise<void> {
  const { cfg, balance, entries, error, loading } = wallet.get();
  const isEarly = cfg && performance.now() - lastLook < LOOK_PERIOD - DURATION.SECONDS;
  if (isEarly || loading || document.hidden) return;
  lastLook = performance.now();
  const isBalanceNew = balance?.kobo !== lastKobo;
  lastKobo = balance?.kobo;
  const isPaidOutLater = entries?.some(
    ({ kind, status }) => kind === 'withdrawal' && status === 'pending',
  );
  if (cfg && !error && !isPaidOutLater && !isBalanceNew) {
    const now = await nairaBalance(cfg);
    if (now?.kobo === balance?.kobo && now?.live === balance?.live) return;
  }
  await refreshWallet();
}

/** True if balance or statement may have changed since the running refresh requested them. */
let isOutdated = false;

/** Runs one refresh at a time. If called during a refresh, repeats it afterwards. */
export async function refreshWallet(): Promise<void> {
  isOutdated = wallet.get().loading;
  if (isOutdated) return;
  wallet.set({ ...wallet.get(), loading: true });
  if (!wallet.get().cfg) showStored();
  do {
    isOutdated = false;
    const news = await fetchNews().catch((error): Partial<WalletState> => {
      log.error('[wallet] could not refresh', error);
      return { error: BUSY };
    });
    wallet.set({ ...wallet.get(), ...news });
  } while (isOutdated);
  wallet.set({ ...wallet.get(), loading: false });
}

/** Shows the data of the last run until the servers have answered. */
function showStored(): void {
  showCurrentStatement();
  const known = wallet.get();
  if (!known.balance) wallet.set({ ...known, balance: storedNairaBalance() });
}

async function fetchNews(): Promise<Partial<WalletState>> {
  resumePayments().catch(error => log.error('[wallet] could not resume payments', error));
  const { cfg, balance, entries } = wallet.get();
  const config = cfg ?? (await nairaConfig());
  if (!config) return { error: UNAVAILABLE, needsSignIn: false };
  const [newBalance, statement] = await Promise.all([nairaBalance(config), nairaStatement(config)]);
  // Read the statement again: one of our payments may have changed during the requests.
  const shown = currentStatement();
  const failure = statement.ok ? statement.outdated : statement;
  return {
    cfg: config,
    balance: newBalance ?? balance,
    entries: statement.ok || entries || shown.length > 0 ? shown : null,
    error: failure?.error ?? null,
    needsSignIn: Boolean(failure?.needsSignIn),
  };
}
