import { useState } from 'react';
import { formatNaira, parseKobo } from '../../../account/payments/amounts';
import { MIN_SEND_KOBO, sendNaira } from '../../../account/payments/send_naira';
import { zeltolineIdentityOf } from '../../../network/lines/line_identity';
import { vessaIdForZeltoline } from '../../../network/lines/line_registry';
import { parseZeltoline, prettyZeltoline } from '../../../network/lines/zeltoline';
import { AmountField, TextField } from './fields';
import { type Payment, PaymentFlow } from './PaymentFlow';
import styles from './transfers.module.css';
import { useAnswer } from './use_answer';

interface Recipient {
  isFound: boolean;
  /** "@" and the username */
  name?: string;
}

export function SendMoney({ onFinished }: { onFinished: () => void }) {
  const [typedLine, setTypedLine] = useState('');
  const [amount, setAmount] = useState('');
  const line = parseZeltoline(typedLine);
  const kobo = parseKobo(amount) ?? 0;
  const recipient = useAnswer(line, () => findRecipient(line!));
  const isReady = line && recipient?.isFound && kobo >= MIN_SEND_KOBO;
  return (
    <PaymentFlow
      payment={isReady ? describePayment(line, kobo, recipient.name) : null}
      onFinished={onFinished}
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
    </PaymentFlow>
  );
}

interface RecipientStatusProps {
  isLineValid: boolean;
  /** missing while nobody has answered */
  recipient?: Recipient;
}

function RecipientStatus({ isLineValid, recipient }: RecipientStatusProps) {
  if (!isLineValid) return <small>11 digits · starts with 09 or 28</small>;
  if (!recipient) return <small role="status">Looking up…</small>;
  if (!recipient.isFound) {
    return (
      <small className={styles.error} role="status">
        No one owns this Zeltoline
      </small>
    );
  }
  return (
    <small className={styles.good} role="status">
      On Zelto App{recipient.name && ` · ${recipient.name}`}
    </small>
  );
}

async function findRecipient(line: string): Promise<Recipient> {
  const id = await vessaIdForZeltoline(line).catch(() => null);
  if (!id) return { isFound: false };
  const identity = await zeltolineIdentityOf(id).catch(() => null);
  return { isFound: true, name: identity?.username ? `@${identity.username}` : undefined };
}

function describePayment(line: string, kobo: number, name?: string): Payment {
  const amount = formatNaira(kobo);
  const recipient = `Zeltoline ${prettyZeltoline(line)}`;
  const rows: Payment['confirmation']['rows'] = [['To', recipient]];
  if (name) rows.push(['Name', name]);
  rows.push(['Amount', amount]);
  return {
    confirmation: { title: 'Send money', rows, action: `Send ${amount}` },
    firstStep: 'Preparing…',
    pay: (config, onStep) => sendNaira(config, line, kobo, onStep),
    success: { title: `${amount} sent`, detail: `To ${recipient}${name ? ` (${name})` : ''}.` },
    failure: "Couldn't send",
  };
}
