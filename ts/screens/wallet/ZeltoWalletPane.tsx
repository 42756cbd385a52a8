/*
 * Lays out the side pane of the wallet: a greeting, the balance card and the buttons that choose
 * the view. The buttons open a view through a shared hook, and the current view is read back from
 * the wallet state, so the highlight also follows changes made elsewhere. Without a Zeltoline of
 * our own the user counts as signed out and gets a hint to log in, but the rest stays in place.
 */
import type { ReactNode } from 'react';
import { useOurConversationUsername } from '../../store/conversations/hooks';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { Card, GroupedPane, IconChip } from '../../ui/kit/kit';
import { greeting } from '../../ui/look/greeting';
import { useClock } from '../common/hooks/use_clock';
import { useOurZeltoline } from '../common/hooks/use_zeltoline';
import { BalanceCard } from './BalanceCard';
import styles from './pane.module.css';
import { useOpenView } from './use_open_view';
import { useWalletView, type WalletView } from './wallet_state';

/**
 * Also supplies the letter in the header while there is no user name.
 */
const PRODUCT_NAME = 'Zelto App';

/**
 * The balance and the wallet's actions. Always left to right, because the texts are English in every
 * language.
 */
export function ZeltoWalletPane() {
  const isSignedIn = useOurZeltoline() !== undefined;
  return (
    <GroupedPane className={styles.pane} dir="ltr">
      <Header />
      <BalanceCard />
      <Card className={styles.actions}>
        <Action icon="add" label="Add money" view="add" />
        <Action icon="northEast" label="Send" view="send" />
        <Action icon="bank" label="Withdraw" view="withdraw" />
        <Action icon="receipt" label="Statement" view="transactions" />
      </Card>
      {!isSignedIn && (
        <p className={styles.hint}>Log in to your Zelto App account to see your wallet.</p>
      )}
    </GroupedPane>
  );
}

function Header() {
  const name = useOurConversationUsername();
  const openView = useOpenView();
  // The local hour picks the greeting, whose last word is cut off below.
  const hour = useClock(now => new Date(now).getHours());
  // Destructuring a string takes its first whole code point, so a name that starts with an emoji
  // isn't cut in half. An empty name falls back too, which guarantees that there is a letter.
  const [initial] = name || PRODUCT_NAME;
  return (
    <header className={styles.header}>
      <span className={styles.initial} aria-hidden>
        {initial.toUpperCase()}
      </span>
      <div className={styles.names}>
        <p>{greeting(hour).replace(/ \S+$/, '')}</p>
        <h1 title={name}>{name ? `Hi, ${name}` : 'Your wallet'}</h1>
      </div>
      <RoundButton label="Statement" onClick={() => openView('transactions')}>
        <ZeltoIcon icon="receipt" size={20} />
      </RoundButton>
    </header>
  );
}

/**
 * The content is just an icon, so `label` serves as both the accessible name and the tooltip.
 */
interface RoundButtonProps {
  label: string;
  onClick: () => void;
  children: ReactNode;
}

function RoundButton({ label, onClick, children }: RoundButtonProps) {
  return (
    <button
      type="button"
      className={styles.round}
      aria-label={label}
      title={label}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

interface ActionProps {
  icon: ProductIconName;
  label: string;
  view: WalletView;
}

/**
 * A button that opens a view of the wallet. It is highlighted while its view is open, except for the
 * statement, which is the default view.
 */
function Action({ icon, label, view }: ActionProps) {
  const openView = useOpenView();
  // The statement is also what shows when nothing else was chosen, so its button would otherwise
  // look pressed from the start.
  const isShown = useWalletView() === view && view !== 'transactions';
  return (
    <button
      type="button"
      className={styles.action}
      aria-pressed={isShown}
      onClick={() => openView(view)}
    >
      <IconChip $size={48}>
        <ZeltoIcon icon={icon} size={23} />
      </IconChip>
      {label}
    </button>
  );
}
