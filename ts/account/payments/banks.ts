/** What the user sees before a withdrawal: the list of banks, the account holder's name and the fee. */
import { Storage } from '../../data/storage';
import { amountText, formatNaira, koboOf } from './amounts';
import { fail, type NairaResult, succeed, UNAVAILABLE } from './naira_result';
import { api, type Body, readList, textOf } from './payments_api';
import { remember } from './remember';

const BANKS_ITEM = 'naira-banks';

export interface NairaBank {
  code: string;
  name: string;
}

export interface WithdrawalQuote {
  kobo: number;
  feeKobo: number;
  payoutKobo: number;
}

export async function banks(): Promise<NairaResult<NairaBank[]>> {
  const answer = await api('GET', '/naira/banks');
  const listed = answer.ok && Array.isArray(answer.value.banks) ? readList(answer, 'banks') : null;
  if (!listed) {
    const known = readKnownBanks();
    if (known.length > 0) return succeed(known);
    return answer.ok ? fail(UNAVAILABLE) : answer;
  }
  const sorted = readBanks(listed);
  await remember(BANKS_ITEM, JSON.stringify(sorted));
  return succeed(sorted);
}

function readBanks(listed: Body[]): NairaBank[] {
  const byCode = new Map<string, NairaBank>();
  for (const item of listed) {
    const code = textOf(item.code);
    if (code && !byCode.has(code)) byCode.set(code, { code, name: textOf(item.name) || code });
  }
  return [...byCode.values()].sort((a, b) =>
    a.name.toLowerCase().localeCompare(b.name.toLowerCase()),
  );
}

function readKnownBanks(): NairaBank[] {
  try {
    const known: unknown = JSON.parse(Storage.get(BANKS_ITEM, '[]'));
    return Array.isArray(known) ? known : [];
  } catch {
    return [];
  }
}

/** Returns the name of the account holder. */
export async function resolveAccount(
  bankCode: string,
  accountNumber: string,
): Promise<NairaResult<string>> {
  if (!/^\d{10}$/.test(accountNumber)) return fail('Enter the 10-digit account number');
  const answer = await api('POST', '/naira/resolve', {
    bank_code: bankCode,
    account_number: accountNumber,
  });
  if (!answer.ok) return answer;
  const name = textOf(answer.value.account_name);
  return name ? succeed(name) : fail("Couldn't verify this account. Check the number and bank.");
}

/**
 * Asks the service for the fee of a withdrawal and for the payout, the sum that the bank account receives.
 * The returned `kobo` may differ from the given one, because the service may change the amount.
 */
export async function quote(kobo: number): Promise<NairaResult<WithdrawalQuote>> {
  const answer = await api('GET', `/naira/withdrawals/quote?amount=${amountText(kobo)}`);
  if (!answer.ok) return answer;
  const feeKobo = koboOf(answer.value.fee);
  const payoutKobo = koboOf(answer.value.payout);
  if (feeKobo === null || payoutKobo === null || feeKobo < 0) return fail(UNAVAILABLE);
  if (payoutKobo <= 0) {
    return fail(`The fee is ${formatNaira(feeKobo)}. Enter a larger amount.`);
  }
  return succeed({ kobo: koboOf(answer.value.amount) ?? kobo, feeKobo, payoutKobo });
}
