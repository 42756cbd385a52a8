/*
 * Lets the user send naira to the wallet behind a Zeltoline. The typed line and amount are kept as
 * text; each render parses them and builds a new payment from them and from the recipient that was
 * looked up. PaymentFlow gets this payment once line and amount are usable, even if the recipient
 * is still unknown, and lets the user confirm only when the payment has its `pay` function. A
 * failed payment raises a counter, which leads to a new lookup.
 */
import { useReducer, useState } from 'react';
import { formatNaira, parseKobo } from '../../../account/payments/amounts';
import { MIN_SEND_KOBO, sendNaira } from '../../../account/payments/send_naira';
import { refreshZeltolineIdentity } from '../../../network/lines/line_identity';
import {
  vessaIdForZeltoline,
  walletAddressForZeltoline,
} from '../../../network/lines/line_registry';
import { parseZeltoline, prettyZeltoline } from '../../../network/lines/zeltoline';
import { log } from '../../../util/logger';
import { useAnswer } from '../../common/hooks/use_answer';
import { useWallet } from '../wallet_state';
import { BalanceNote, findBalanceProblem } from './BalanceNote';
import { AmountField, TextField } from './fields';
import { type FlowProps, type Payment, PaymentFlow } from './PaymentFlow';
import styles from './transfers.module.css';

/**
 * The second form declares `wallet` as undefined, so a test of `wallet` is enough for TypeScript
 * to tell the two apart.
 */
type Recipient =
  | { wallet: string; name?: string }
  | { wallet?: undefined; problem: string; isTemporary?: boolean };

export function SendMoney(flow: FlowProps) {
  const [typedLine, setTypedLine] = useState('');
  const [amount, setAmount] = useState('');
  // After a failed payment, look up the recipient's Zeltoline (an 11-digit number) again: it may belong to
  // somebody else by now.
  const [refusals, countRefusal] = useReducer((count: number) => count + 1, 0);
  const { balance } = useWallet();
  const line = parseZeltoline(typedLine);
  // An unreadable amount counts as 0, so it causes no message about the balance.
  const kobo = parseKobo(amount) ?? 0;
  // The count is part of the question. After a refusal, the text ends in 1 instead of 0, so it
  // differs although the line is the same.
  const recipient = useAnswer(line && `${line} ${refusals}`, () => findRecipient(line!), {
    // This looks for the key and not at its value, so even `isTemporary: false` would count as
    // temporary. Final answers must leave the key out.
    isTemporary: found => 'isTemporary' in found,
  });
  const balanceProblem = findBalanceProblem(kobo, balance);
  const isComplete = line && kobo >= MIN_SEND_KOBO;
  return (
    <PaymentFlow
      {...flow}
      payment={isComplete ? describePayment(line, kobo, recipient, balanceProblem) : null}
      onRefused={countRefusal}
    >
      <TextField
        label="Their Zeltoline"
        inputMode="tel"
        placeholder="09 123 456 789"
        value={typedLine}
        onChange={setTypedLine}
        hasAutofocus
      />
      <RecipientStatus isLineValid={Boolean(line)} recipient={recipient} />
      <AmountField value={amount} onChange={setAmount} />
      <BalanceNote kobo={kobo} balance={balance} />
    </PaymentFlow>
  );
}

interface RecipientStatusProps {
  isLineValid: boolean;
  /** Undefined while the recipient is being looked up. */
  recipient?: Recipient;
}

function RecipientStatus({ isLineValid, recipient }: RecipientStatusProps) {
  if (!isLineValid) return <small>11 digits · starts with 09 or 28</small>;
  if (!recipient) return <small role="status">Looking up…</small>;
  if (recipient.wallet === undefined) {
    return (
      <small className={styles.error} role="status">
        {recipient.problem}
      </small>
    );
  }
  return (
    <small className={styles.good} role="status">
      On Zelto App{recipient.name && ` · ${recipient.name}`}
    </small>
  );
}

/**
 * Returns the wallet of a Zeltoline, and the username of its owner. Leaves out the username if the owner's
 * profile doesn't name this Zeltoline.
 */
async function findRecipient(line: string): Promise<Recipient> {
  try {
    // Ask for the wallet first. If the Zeltoline gets another owner before the second request, the payment
    // notices that the wallet has changed, and stops.
    const wallet = await walletAddressForZeltoline(line);
    const id = await vessaIdForZeltoline(line);
    // Comes before the check of the wallet, so a line with neither owner nor wallet is reported as
    // unowned.
    if (!id) return { problem: 'No one owns this Zeltoline' };
    if (!wallet) return { problem: 'That Zeltoline has no wallet yet' };
    // Only the username depends on this request. If it fails, the recipient is still returned,
    // without a name.
    const identity = await refreshZeltolineIdentity(id).catch(() => null);
    const isOwner = identity?.zeltoline === line || identity?.eliteLine === line;
    return { wallet, name: isOwner && identity.username ? `@${identity.username}` : undefined };
  } catch (error) {
    log.warn('[wallet] could not look up the recipient', error);
    return { problem: "Couldn't look up this Zeltoline. Trying again…", isTemporary: true };
  }
}

function describePayment(
  line: string,
  kobo: number,
  recipient: Recipient | undefined,
  balanceProblem: string | undefined,
): Payment {
  const amount = formatNaira(kobo);
  const target = `Zeltoline ${prettyZeltoline(line)}`;
  const { wallet, name } = recipient?.wallet ? recipient : {};
  // While the lookup runs, the row says so. Once it has ended without a username, the row is left
  // out.
  const shownName = recipient ? name : 'Looking up…';
  const rows: Payment['confirmation']['rows'] = [['To', target]];
  if (shownName) rows.push(['Name', shownName]);
  rows.push(['Amount', amount]);
  const receiver = target + (name ? ` (${name})` : '');
  // `name` is also the key of the banner in UnsentPayments, so paying the same amount to the same
  // receiver again removes the old banner. A problem with the recipient is shown before one with
  // the balance. `pay` passes on the wallet that was looked up, not one fetched later.
  return {
    name: `${amount} to ${receiver}`,
    confirmation: { title: 'Send money', rows, action: `Send ${amount}` },
    problem: recipient && 'problem' in recipient ? recipient.problem : balanceProblem,
    firstStep: 'Preparing…',
    pay: wallet ? (config, onStep) => sendNaira(config, line, kobo, onStep, wallet) : undefined,
    success: { title: `${amount} sent`, detail: `To ${receiver}.` },
    failure: "Couldn't send",
  };
}
