/*
 * Opens a deposit at the account service and returns its reference and payment page. Amounts
 * outside the limits are refused without a request, and a failed answer is passed on unchanged.
 */
import { amountText } from './amounts';
import { fail, type NairaResult, succeed, UNAVAILABLE } from './naira_result';
import { api, textOf } from './payments_api';

export const MIN_DEPOSIT_KOBO = 10_000;
export const MAX_DEPOSIT_KOBO = 500_000_000;

export interface DepositCheckout {
  reference: string;
  /** The web page on which the user pays. */
  url: string;
}

export async function startDeposit(kobo: number): Promise<NairaResult<DepositCheckout>> {
  // The negated comparison also refuses NaN.
  if (!(kobo >= MIN_DEPOSIT_KOBO)) return fail('The minimum is ₦100');
  if (kobo > MAX_DEPOSIT_KOBO) return fail('The maximum per deposit is ₦5,000,000');
  const answer = await api('POST', '/naira/deposits', { amount: amountText(kobo) });
  if (!answer.ok) return answer;
  const reference = textOf(answer.value.reference);
  const url = textOf(answer.value.checkout_url);
  // Only a web link that parses is accepted, so a `javascript:` address fails.
  const isUsable = reference && /^https?:\/\//i.test(url) && URL.canParse(url);
  return isUsable ? succeed({ reference, url }) : fail(UNAVAILABLE);
}
