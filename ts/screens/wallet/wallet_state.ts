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
import { addOurTransfers, nairaStatement } from '../../account/payments/statement';
import type { StatementEntry } from '../../account/payments/statement_entries';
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

/** One at a time; whoever asks meanwhile has to ask again. */
export async function refreshWallet(): Promise<void> {
  const known = wallet.get();
  if (known.loading) return;
  wallet.set({ ...known, loading: true });
  let news: Partial<WalletState>;
  try {
    resumePayments().catch(error => log.error('[wallet] payments were not resumed', error));
    news = await fetchNews(known);
  } catch (error) {
    log.error('[wallet] the refresh has failed', error);
    news = { error: BUSY };
  }
  wallet.set({ ...known, ...news, loading: false });
}

async function fetchNews({ cfg, balance, entries }: WalletState): Promise<Partial<WalletState>> {
  const config = cfg ?? (await nairaConfig());
  if (!config) return { error: UNAVAILABLE };
  const [newBalance, statement] = await Promise.all([nairaBalance(config), nairaStatement(config)]);
  const news = { cfg: config, balance: newBalance ?? balance };
  if (statement.ok) return { ...news, entries: statement.value, error: null };
  // a payment that was made meanwhile shows all the same
  const shown = addOurTransfers(entries ?? []);
  return { ...news, entries: entries || shown.length > 0 ? shown : null, error: statement.error };
}
