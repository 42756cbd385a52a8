/**
 * Stores the payments that this computer has made. Each is written to the disk before it is sent, so that it
 * can be finished after a crash.
 */
import { Storage } from '../../data/storage';
import { tell } from '../../shared/events';

const MOST_KEPT = 300;

export interface KeptTransfer {
  hash: string;
  /** The signed transaction, which can be sent again unchanged. */
  raw: string;
  line: string;
  kobo: number;
  created: number;
  /** "failed" means that the payment has moved no money and never will. */
  state: 'open' | 'done' | 'failed';
}

export interface PendingWithdrawal {
  /** Assigned by the account service. */
  id: string;
  kobo: number;
  /** The account service's status, in lower case. */
  status: string;
  burnUnits: string;
  /** The hash of the signed burn, the transaction that destroys the withdrawn units on the chain. */
  burnTx: string | null;
  /** The signed burn itself, which can be sent again. */
  burnRaw: string | null;
  /** True if the burn is on the chain and was reported to the account service. */
  acked: boolean;
  burnFailed: boolean;
  created: number;
  /** The name of the bank. Missing in old records. */
  bank?: string;
  accountEnd?: string;
}

/**
 * A withdrawal that this computer has requested from the account service. If the service's answer gets lost,
 * nothing is paid out. The statement then shows this record as a failed withdrawal.
 */
export interface WithdrawalRequest {
  id: string;
  kobo: number;
  bank: string;
  accountEnd: string;
  created: number;
}

/** Stores one list of payments for each owner, the newest first. */
class KeptPayments<Payment extends { created: number }> {
  /** Ids of payments that are being made right now. `resumePayments` must leave them alone. */
  readonly running = new Set<string>();
  /**
   * Maps the id of each payment to the time when it was first stored. The times are from `performance.now()`,
   * so payments from before the last start are missing.
   */
  readonly firstKeptAt = new Map<string, number>();

  constructor(
    private readonly item: string,
    private readonly idOf: (payment: Payment) => string,
  ) {}

  list(owner: string): Payment[] {
    try {
      const list: unknown = JSON.parse(Storage.get(this.item + owner, '[]'));
      return Array.isArray(list) ? list : [];
    } catch {
      return [];
    }
  }

  /** Returns the payments of all owners, also of Zeltolines that are signed out now. */
  listAll(): Payment[] {
    return Storage.findIds(this.item).flatMap(id => this.list(id.slice(this.item.length)));
  }

  find(owner: string, id: string): Payment | undefined {
    return this.list(owner).find(payment => this.idOf(payment) === id);
  }

  /** Adds a payment, or replaces the one with the same id. Resolves when the payment is on the disk. */
  save(owner: string, payment: Payment): Promise<void> {
    const id = this.idOf(payment);
    if (!this.find(owner, id)) this.firstKeptAt.set(id, performance.now());
    const others = this.listOthers(owner, id).slice(0, MOST_KEPT - 1);
    return this.write(owner, [payment, ...others]);
  }

  /** Changes fields of a stored payment. Does nothing if the payment no longer exists. */
  async change(owner: string, id: string, changes: Partial<Payment>): Promise<void> {
    const payment = this.find(owner, id);
    if (payment) await this.save(owner, { ...payment, ...changes });
  }

  remove(owner: string, id: string): Promise<void> {
    return this.write(owner, this.listOthers(owner, id));
  }

  private listOthers(owner: string, id: string): Payment[] {
    return this.list(owner).filter(payment => this.idOf(payment) !== id);
  }

  private write(owner: string, list: Payment[]): Promise<void> {
    list.sort((a, b) => b.created - a.created);
    const written = Storage.put(this.item + owner, JSON.stringify(list));
    tell('paymentsChanged');
    return written;
  }
}

/** The payments to other Zeltolines. Pass the address of our wallet as `owner`. */
export const keptTransfers = new KeptPayments<KeptTransfer>('naira-transfers-', ({ hash }) => hash);

/** The withdrawals. Pass the Zeltoline that made them as `owner`. */
export const keptWithdrawals = new KeptPayments<PendingWithdrawal>(
  'naira-withdrawals-',
  ({ id }) => id,
);

/**
 * The requests for withdrawals. The owner is the Zeltoline that made them. A request is removed when its
 * withdrawal is stored.
 */
export const withdrawalRequests = new KeptPayments<WithdrawalRequest>(
  'naira-withdrawal-requests-',
  ({ id }) => id,
);
