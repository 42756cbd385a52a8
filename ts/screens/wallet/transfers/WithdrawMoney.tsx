/*
 * Lets the user withdraw naira to a bank account. Three answers are fetched independently: the
 * list of banks, the holder of the account, and a quote with the fee for the amount. The form can
 * be submitted once bank, account number and amount are complete, while holder and quote may still
 * be on their way. The payment gets its `pay` function only when both have arrived, and the
 * confirmation waits for that. The first error among them blocks the payment.
 */
import { useId, useState } from 'react';
import { formatNaira, parseKobo } from '../../../account/payments/amounts';
import {
  banks,
  type NairaBank,
  quote,
  resolveAccount,
  type WithdrawalQuote,
} from '../../../account/payments/banks';
import { isTemporary, type NairaResult, needsSignIn } from '../../../account/payments/naira_result';
import { MIN_WITHDRAW_KOBO, withdrawNaira } from '../../../account/payments/withdraw_naira';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { useAnswer } from '../../common/hooks/use_answer';
import { SignInButton } from '../SignInButton';
import { useWallet } from '../wallet_state';
import { BalanceNote, findBalanceProblem } from './BalanceNote';
import { AmountField, TextField } from './fields';
import { type FlowProps, type Payment, PaymentFlow } from './PaymentFlow';
import styles from './transfers.module.css';

const ACCOUNT_DIGITS = 10;
/**
 * In milliseconds. It is passed as the delay of the quote, whose question changes while the amount
 * is being typed.
 */
const QUOTE_DELAY = 400;

export function WithdrawMoney(flow: FlowProps) {
  const [bankCode, setBankCode] = useState('');
  const [account, setAccount] = useState('');
  const [amount, setAmount] = useState('');
  const listed = useAnswer('banks', banks, { isTemporary });
  // Not a bank while the list is loading, after it has failed, or while the code is still empty.
  // The checks below rely on this being falsy.
  const bank = listed?.ok && listed.value.find(({ code }) => code === bankCode);

  const isAccountWhole = bank && account.length === ACCOUNT_DIGITS;
  // The question holds both bank and account, so choosing another bank asks for the holder again,
  // even with the same digits.
  const holder = useAnswer(
    isAccountWhole ? `${bankCode} ${account}` : null,
    () => resolveAccount(bankCode, account),
    { isTemporary },
  );
  const kobo = parseKobo(amount) ?? 0;
  // The quote depends on the amount alone, so the fee can appear before a bank is chosen.
  const quoted = useAnswer(kobo >= MIN_WITHDRAW_KOBO ? String(kobo) : null, () => quote(kobo), {
    isTemporary,
    delayMs: QUOTE_DELAY,
  });
  const { balance } = useWallet();
  const isComplete = isAccountWhole && kobo >= MIN_WITHDRAW_KOBO;
  // An answer that is still missing is no problem; only a failed one is. The holder's error goes
  // before the quote's, and the balance is compared with the typed amount only if neither has
  // failed.
  const problem =
    [holder, quoted].find(answer => answer?.ok === false)?.error ??
    findBalanceProblem(kobo, balance);
  return (
    <PaymentFlow
      {...flow}
      payment={
        isComplete ? { ...describePayment(bank, account, kobo, holder, quoted), problem } : null
      }
    >
      <BankField listed={listed} code={bankCode} onChange={setBankCode} />
      <TextField
        label="Account number"
        inputMode="numeric"
        placeholder="10 digits"
        value={account}
        filter={text => text.replace(/\D/g, '').slice(0, ACCOUNT_DIGITS)}
        onChange={setAccount}
      />
      <small role="status">
        {isAccountWhole && !holder && 'Checking account…'}
        {holder?.ok && <b className={styles.good}>{holder.value}</b>}
        {holder?.ok === false && <span className={styles.error}>{holder.error}</span>}
      </small>
      <AmountField value={amount} onChange={setAmount} />
      <BalanceNote kobo={kobo} balance={balance} />
      <Fee quoted={quoted} />
      {[listed, holder, quoted].some(needsSignIn) && <SignInButton />}
    </PaymentFlow>
  );
}

interface BankFieldProps {
  /** Undefined while the banks are loading. */
  listed?: NairaResult<NairaBank[]>;
  code: string;
  onChange: (code: string) => void;
}

function BankField({ listed, code, onChange }: BankFieldProps) {
  const id = useId();
  // Without a list there is nothing to choose from, so the error takes the place of the field.
  // While the list is loading, the field is shown but disabled.
  if (listed?.ok === false) {
    return (
      <>
        <span>Bank</span>
        <p className={styles.error}>{listed.error}</p>
      </>
    );
  }
  return (
    <>
      <label htmlFor={id}>Bank</label>
      <div className={styles.select}>
        <select
          id={id}
          className={styles.field}
          value={code}
          disabled={!listed}
          onChange={event => onChange(event.target.value)}
        >
          <option value="">{listed ? 'Choose your bank' : 'Loading banks…'}</option>
          {listed?.value.map(bank => (
            <option key={bank.code} value={bank.code}>
              {bank.name}
            </option>
          ))}
        </select>
        <ZeltoIcon icon="keyboardArrowRight" color="var(--zl-dim)" />
      </div>
    </>
  );
}

function Fee({ quoted }: { quoted?: NairaResult<WithdrawalQuote> }) {
  // This also shows while a quote for a large enough amount is being fetched. The minimum is
  // written out here, so it has to be changed together with `MIN_WITHDRAW_KOBO`.
  if (!quoted) return <small>Minimum ₦100</small>;
  if (!quoted.ok) {
    return (
      <small className={styles.error} role="status">
        {quoted.error}
      </small>
    );
  }
  const { feeKobo, payoutKobo } = quoted.value;
  return (
    <small role="status">
      Fee {formatNaira(feeKobo)} · You receive <b>{formatNaira(payoutKobo)}</b>
    </small>
  );
}

/**
 * Fills the gaps in the rows until holder and quote are known.
 */
const UNKNOWN = '…';

/**
 * Returns the payment that the user has to confirm. Its amount is that of the quote, which can differ from
 * the typed one.
 */
function describePayment(
  bank: NairaBank,
  account: string,
  typedKobo: number,
  holderAnswer?: NairaResult<string>,
  quoted?: NairaResult<WithdrawalQuote>,
): Payment {
  // Account 0123456789 becomes ••6789.
  const end = `••${account.slice(-4)}`;
  const holder = holderAnswer?.ok ? holderAnswer.value : UNKNOWN;
  // Without a quote, fee and payout are undefined. They are compared with undefined below, so that
  // a fee of 0 appears as an amount and not as unknown.
  const { kobo, feeKobo, payoutKobo } = quoted?.ok ? quoted.value : { kobo: typedKobo };
  const payout = payoutKobo === undefined ? UNKNOWN : formatNaira(payoutKobo);
  // The name, the rows, the button and `withdrawNaira` share one `kobo`, so the user confirms
  // exactly the amount that is submitted.
  return {
    name: `${formatNaira(kobo)} to ${holder}, ${bank.name} ${end}`,
    confirmation: {
      title: 'Withdraw to bank',
      rows: [
        ['Bank', bank.name],
        ['Account', `${holder} ${end}`],
        ['Amount', formatNaira(kobo)],
        ['Fee', feeKobo === undefined ? UNKNOWN : formatNaira(feeKobo)],
        ['You receive', payout],
      ],
      action: `Withdraw ${formatNaira(kobo)}`,
    },
    firstStep: 'Submitting…',
    pay:
      holderAnswer?.ok && quoted?.ok
        ? (config, onStep) => withdrawNaira(config, kobo, bank, account, holder, onStep)
        : undefined,
    success: {
      title: 'Withdrawal on its way',
      detail: `${payout} to ${holder}, ${bank.name} ${end}. Banks usually credit within minutes.`,
    },
    failure: "Couldn't withdraw",
  };
}
