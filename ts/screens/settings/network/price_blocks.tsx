/** Blocks with the price of the network's token, and the value of all staked tokens. */
import type { ReactNode } from 'react';
import { formatDateWithLocale } from '../../../localization/formats/generics';
import { tEnglish, tr } from '../../../localization/locale_tools';
import {
  useDataIsStale,
  useNetworkStakedTokens,
  useNetworkStakedUSD,
  usePriceTimestamp,
  useUSDPrice,
} from '../../../store/network/network_data';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { VessaTooltip } from '../../../ui/popover/VessaTooltip';
import { Localizer } from '../../../ui/text/Localizer';
import { useFigure, useIsBusy, writeCount, writeDollars, writeWithDigits } from './figures';
import styles from './network.module.css';

/**
 * The price, its timestamp and the loading state come from separate hooks, so the tooltip can
 * exist while the price is still a placeholder. It then gets `loading` as well.
 */
export function CurrentPriceBlock() {
  const price = useFigure(useUSDPrice());
  const timestamp = usePriceTimestamp();
  const isBusy = useIsBusy();
  const isStale = useDataIsStale();
  // The timestamp is in seconds and `Date` expects milliseconds, so 60 becomes 60,000. A missing
  // or zero timestamp gives a dash, not a date in 1970.
  const dateTime = timestamp
    ? formatDateWithLocale({
        date: new Date(timestamp * 1000),
        formatStr: 'd MMM yyyy hh:mm a',
      })
    : '-';
  // Two fixed digits keep the cents, so 0.5 is written with 50 after the separator. The other
  // dollar amounts go through `writeDollars`, which has none.
  return (
    <Block
      label={tr('vessaNetworkCurrentPrice')}
      value={price.write(dollars => `$${writeWithDigits(dollars, 2)} ${tEnglish('usdNameShort')}`)}
      note={tr('tokenNameLong')}
      dataTestId="current-price-amount"
    >
      <div className={styles.help}>
        <VessaTooltip
          loading={isBusy || isStale}
          dataTestId="tooltip-info"
          content={<Localizer token="vessaNetworkDataPrice" date_time={dateTime} />}
        >
          <VessaLucideIconButton
            unicode={LUCIDE_ICONS_UNICODE.CIRCLE_HELP}
            iconSize="small"
            iconColor="var(--text-primary-color)"
            ariaLabel="Network price explanation tooltip"
            dataTestId="tooltip"
          />
        </VessaTooltip>
      </div>
    </Block>
  );
}

/**
 * Shows the staked amount in tokens, with its dollar value as the note. Each goes through its own
 * `useFigure`, so one can be missing while the other is shown.
 */
export function SecuredByBlock() {
  const tokens = useFigure(useNetworkStakedTokens());
  const dollars = useFigure(useNetworkStakedUSD());
  return (
    <Block
      label={tr('vessaNetworkSecuredBy')}
      value={tokens.write(count => `${writeCount(count)} ${tr('tokenNameShort')}`)}
      note={dollars.write(writeDollars, `$- ${tr('usdNameShort')}`)}
      dataTestId="network-secured-amount"
    />
  );
}

/**
 * `value` and `note` arrive as finished text, placeholders included, so the block itself knows
 * nothing of loading or stale data.
 */
interface BlockProps {
  label: string;
  value: string;
  note: string;
  dataTestId: string;
  children?: ReactNode;
}

/**
 * `children` come before the label, which is where the price block puts its help button. The value
 * and the note are isolated with `bdi`, so a currency sign stays on its side of the number in
 * right-to-left text.
 */
function Block({ label, value, note, dataTestId, children }: BlockProps) {
  return (
    <div className={styles.block}>
      {children}
      <span>{label}</span>
      <b data-testid={dataTestId}>
        <bdi>{value}</bdi>
      </b>
      <small>
        <bdi>{note}</bdi>
      </small>
    </div>
  );
}
