/**
 * Payments that this computer has made. Each is on the disk before it leaves, so that it is found again
 * whatever happens on its way.
 */
import { Storage } from '../../data/storage';
import { tell } from '../../shared/news';

const MOST_KEPT = 300;

export interface KeptTransfer {
  hash: string;
  /** signed, to be sent again as it is */
  raw: string;
  line: string;
  kobo: number;
  created: number;
  /** failed: it has moved no money, and can't any more */
  state: 'open' | 'done' | 'failed';
}

export interface PendingWithdrawal {
  /** the service's */
  id: string;
  kobo: number;
  /** the service's, in lower case */
  status: string;
  burnUnits: string;
  /** hash of the signed burn, and the burn itself */
  burnTx: string | null;
  burnRaw: string | null;
  /** the service knows of the burn, which is on the chain */
  acked: boolean;
  burnFailed: boolean;
  created: number;
  /** as the service lists them; missing in old records */
  bank?: string;
  accountEnd?: string;
}

/** A request to withdraw. If its answer was lost, the service awaits a burn that is never made. */
export interface WithdrawalRequest {
  id: string;
  kobo: number;
  bank: string;
  accountEnd: string;
  created: number;
}

/** Lists of their own for each owner, newest first. */
class KeptPayments<Payment extends { created: number }> {
  /** Whoever is still working on them settles them alone. */
  readonly running = new Set<string>();
  /** By `performance.now()`, since clocks may be set. Those of earlier runs are missing. */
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

  /** Those of every owner, such as a line that is signed out now. */
  listAll(): Payment[] {
    return Storage.findIds(this.item).flatMap(id => this.list(id.slice(this.item.length)));
  }

  find(owner: string, id: string): Payment | undefined {
    return this.list(owner).find(payment => this.idOf(payment) === id);
  }

  /** On the disk once the promise has ended. */
  save(owner: string, payment: Payment): Promise<void> {
    const id = this.idOf(payment);
    if (!this.find(owner, id)) this.firstKeptAt.set(id, performance.now());
    const others = this.listOthers(owner, id).slice(0, MOST_KEPT - 1);
    return this.write(owner, [payment, ...others]);
  }

  /** Nothing happens to one that is gone. */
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

/** By the address of our wallet. */
export const keptTransfers = new KeptPayments<KeptTransfer>('naira-transfers-', ({ hash }) => hash);

/** By the line that is signed in. */
export const keptWithdrawals = new KeptPayments<PendingWithdrawal>(
  'naira-withdrawals-',
  ({ id }) => id,
);

/** By the line that was signed in. Each is removed once its withdrawal is kept. */
export const withdrawalRequests = new KeptPayments<WithdrawalRequest>(
  'naira-withdrawal-requests-',
  ({ id }) => id,
);
