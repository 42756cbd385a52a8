/*
 * Fills the main area with the wallet view that is currently chosen, and falls back to the
 * statement. Sending and withdrawing share a frame that can restart its flow and that returns to a
 * refreshed statement when the flow is finished.
 */
import { type ComponentType, useReducer } from 'react';
import { AddMoney } from './AddMoney';
import { Receive } from './Receive';
import { Transactions } from './Transactions';
import type { FlowProps } from './transfers/PaymentFlow';
import { SendMoney } from './transfers/SendMoney';
import { WithdrawMoney } from './transfers/WithdrawMoney';
import styles from './views.module.css';
import { refreshWallet, setWalletView, useWalletView } from './wallet_state';

export function ZeltoWalletMain() {
  return (
    <div className={styles.main} dir="ltr">
      <div className={styles.column}>
        <View />
      </div>
    </div>
  );
}

function View() {
  const view = useWalletView();
  switch (view) {
    case 'add':
      return <AddMoney />;
    case 'receive':
      return <Receive />;
    case 'send':
      // The two keys differ so that a switch between sending and withdrawing mounts a new `Move`,
      // instead of keeping the old one's counter.
      return <Move key="send" heading="Send money" Flow={SendMoney} />;
    case 'withdraw':
      return <Move key="withdraw" heading="Withdraw to bank" Flow={WithdrawMoney} />;
    default:
      return <Transactions />;
  }
}

function Move({ heading, Flow }: { heading: string; Flow: ComponentType<FlowProps> }) {
  // Counting up changes the key of the flow, so React discards it with all its state and mounts an
  // empty one.
  const [round, startAnew] = useReducer((count: number) => count + 1, 0);
  return (
    <>
      <h2>{heading}</h2>
      <Flow key={round} onFinished={showStatement} onStartAnew={startAnew} />
    </>
  );
}

function showStatement(): void {
  setWalletView('transactions');
  void refreshWallet();
}
