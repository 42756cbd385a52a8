import type { ReactNode } from 'react';
import { AddMoney } from './AddMoney';
import { Receive } from './Receive';
import { Transactions } from './Transactions';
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
      return (
        <Move heading="Send money">
          <SendMoney onFinished={showStatement} />
        </Move>
      );
    case 'withdraw':
      return (
        <Move heading="Withdraw to bank">
          <WithdrawMoney onFinished={showStatement} />
        </Move>
      );
    default:
      return <Transactions />;
  }
}

function Move({ heading, children }: { heading: string; children: ReactNode }) {
  return (
    <>
      <h2>{heading}</h2>
      {children}
    </>
  );
}

function showStatement(): void {
  setWalletView('transactions');
  void refreshWallet();
}
