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
import { log } from '../../util/logger';

interface WalletState {
  /** once it is known it stays */
  cfg: NairaConfig | null;
  balance: NairaBalance | null;
  /** newest first; null before the first statement */
  entries: StatementEntry[] | null;
  /** of the last refresh */
  error: string | null;
  loading: boolean;
}

export type WalletView = 'transactions' | 'add' | 'receive' | 'send' | 'withdraw';

function makeStore<State>(state: State, onSubscribed?: () => void) {
  const listeners = new Set<() => void>();
  return {
    get: () => state,
    set(newState: State) {
      state = newState;
      for (const listener of listeners) listener();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      onSubscribed?.();
      return () => listeners.delete(listener);
    },
  };
}

const wallet = makeStore<WalletState>(
  { cfg: null, balance: null, entries: null, error: null, loading: false },
  () => {
    if (!wallet.get().cfg) void refreshWallet();
  },
);
const view = makeStore<WalletView>('transactions');

export const setWalletView = view.set;
export const useWalletView = () => useSyncExternalStore(view.subscribe, view.get);
export const useWallet = () => useSyncExternalStore(wallet.subscribe, wallet.get);

listen('paymentsChanged', () => {
  const known = wallet.get();
  const entries = currentStatement();
  if (known.entries || entries.length > 0) wallet.set({ ...known, entries });
});
listen('paymentEnded', () => {
  if (wallet.get().cfg) void refreshWallet();
});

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
  if (!config) return { error: UNAVAILABLE };
  const [newBalance, statement] = await Promise.all([nairaBalance(config), nairaStatement(config)]);
  const news = { cfg: config, balance: newBalance ?? balance };
  // a payment may have changed since the statement was put together
  const shown = currentStatement();
  if (statement.ok) return { ...news, entries: shown, error: null };
  return { ...news, entries: entries || shown.length > 0 ? shown : null, error: statement.error };
}
