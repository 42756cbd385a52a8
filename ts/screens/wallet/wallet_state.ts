/** What the wallet shows, and which of its views. Both outlive the screens: coming back shows them again. */
import { useSyncExternalStore } from 'react';
import {
  type NairaBalance,
  type NairaConfig,
  nairaBalance,
  nairaConfig,
} from '../../account/payments/naira_config';
import { BUSY, UNAVAILABLE } from '../../account/payments/naira_result';
import { resumePayments } from '../../account/payments/resume_payments';
import { currentStatement, nairaStatement } from '../../account/payments/statement';
import type { StatementEntry } from '../../account/payments/statement_entries';
import { listen } from '../../shared/news';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

interface WalletState {
  /** once it is known it stays */
  cfg: NairaConfig | null;
  balance: NairaBalance | null;
  /** newest first; null before the first statement */
  entries: StatementEntry[] | null;
  /** why the last refresh has failed */
  error: string | null;
  /** the refresh would succeed after signing in */
  needsSignIn: boolean;
  loading: boolean;
}

export type WalletView = 'transactions' | 'add' | 'receive' | 'send' | 'withdraw';

function makeStore<State>(state: State) {
  const listeners = new Set<() => void>();
  return {
    get: () => state,
    set(newState: State) {
      state = newState;
      for (const listener of listeners) listener();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

const wallet = makeStore<WalletState>({
  cfg: null,
  balance: null,
  entries: null,
  error: null,
  needsSignIn: false,
  loading: false,
});
const view = makeStore<WalletView>('transactions');

export const setWalletView = view.set;
/** Also when the chosen view is already open. Returns the function that ends it. */
export const onWalletViewChosen = view.subscribe;
export const useWalletView = () => useSyncExternalStore(view.subscribe, view.get);
export const useWallet = () => useSyncExternalStore(subscribeToWallet, wallet.get);

listen('paymentsChanged', () => {
  const known = wallet.get();
  const entries = currentStatement();
  if (known.entries || entries.length > 0) wallet.set({ ...known, entries });
});
const refreshIfKnown = () => {
  if (wallet.get().cfg) void refreshWallet();
};
listen('paymentEnded', refreshIfKnown);
listen('signedIn', refreshIfKnown);

const LOOK_PERIOD = 15 * DURATION.SECONDS;
let subscribers = 0;
let lookTimer: ReturnType<typeof setInterval> | undefined;
/** By `performance.now()`, like all pauses: the computer's clock may be set. */
let lastLook = Number.NEGATIVE_INFINITY;

/** While a part of the wallet is on the screen, money that comes in shows without "Refresh". */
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

/** Asks for the balance alone, unless something else may have changed or the last refresh has failed. */
async function lookForChanges(): Promise<void> {
  const { cfg, balance, entries, error, loading } = wallet.get();
  const isEarly = cfg && performance.now() - lastLook < LOOK_PERIOD - DURATION.SECONDS;
  if (isEarly || loading || document.hidden) return;
  lastLook = performance.now();
  const isPaidOutLater = entries?.some(
    ({ kind, status }) => kind === 'withdrawal' && status === 'pending',
  );
  if (cfg && !error && !isPaidOutLater) {
    const now = await nairaBalance(cfg);
    if (now?.kobo === balance?.kobo && now?.live === balance?.live) return;
  }
  await refreshWallet();
}

/** Whether balance and statement may have changed since the running refresh has asked. */
let isOutdated = false;

/** One at a time. If it is called meanwhile, everything is read once more. */
export async function refreshWallet(): Promise<void> {
  isOutdated = wallet.get().loading;
  if (isOutdated) return;
  wallet.set({ ...wallet.get(), loading: true });
  do {
    isOutdated = false;
    const news = await fetchNews().catch((error): Partial<WalletState> => {
      log.error('[wallet] the refresh has failed', error);
      return { error: BUSY };
    });
    wallet.set({ ...wallet.get(), ...news });
  } while (isOutdated);
  wallet.set({ ...wallet.get(), loading: false });
}

async function fetchNews(): Promise<Partial<WalletState>> {
  resumePayments().catch(error => log.error('[wallet] payments were not resumed', error));
  const { cfg, balance, entries } = wallet.get();
  const config = cfg ?? (await nairaConfig());
  if (!config) return { error: UNAVAILABLE, needsSignIn: false };
  const [newBalance, statement] = await Promise.all([nairaBalance(config), nairaStatement(config)]);
  // a payment may have changed since the statement was put together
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
