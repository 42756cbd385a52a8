/*
 * Describes the token and lists two figures, the staking reward pool and the market cap, above a
 * button that leads to the staking documentation. Each raw number from the store passes through
 * `useFigure`, which decides between the formatted figure and a placeholder. `TokenSection` then
 * receives finished text and a loading flag.
 */
import { tr } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import { VessaButtonColor } from '../../../shared/dialogs';
import { useAppDispatch } from '../../../store/hooks';
import { useStakingRewardPool, useUSDMarketCap } from '../../../store/network/network_data';
import { VessaButton, VessaButtonShape } from '../../../ui/buttons/VessaButton';
import { Localizer } from '../../../ui/text/Localizer';
import { useIsDarkTheme } from '../../../ui/themes/current_theme';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import { useFigure, writeDollars, writeWithDigits } from './figures';
import styles from './network.module.css';

export function StakeSection() {
  const dispatch = useAppDispatch();
  const isDark = useIsDarkTheme();
  // `isLoading` and the placeholder are separate matters. During an ordinary fetch the old figure
  // stays visible with `isLoading` true. A null, zero, stale or fake-refreshing value gives the
  // word for loading or unavailable, also with `isLoading` true.
  const rewardPool = useFigure(useStakingRewardPool());
  const marketCap = useFigure(useUSDMarketCap());
  return (
    <section className={styles.section}>
      <h2>{tr('tokenNameLong')}</h2>
      <p>
        <Localizer token="vessaNetworkTokenDescription" />
      </p>
      <dl className={styles.figures}>
        <TokenSection
          text={tr('stakingRewardPool')}
          value={rewardPool.write(
            tokens => `${writeWithDigits(tokens, 0)} ${tr('tokenNameShort')}`,
          )}
          loading={rewardPool.isLoading}
          dataTestId="staking-reward-pool-amount"
        />
        <TokenSection
          text={tr('vessaNetworkMarketCap')}
          value={marketCap.write(writeDollars)}
          loading={marketCap.isLoading}
          dataTestId="market-cap-amount"
        />
      </dl>
      <VessaButton
        text={tr('vessaNetworkLearnAboutStaking')}
        buttonShape={VessaButtonShape.Square}
        buttonColor={isDark ? VessaButtonColor.PrimaryDark : undefined}
        width="100%"
        style={{ height: '40px' }}
        dataTestId="learn-about-staking-link"
        onClick={() => showLinkVisitWarningDialog(APP_URL.STAKING_DOCS, dispatch)}
      />
    </section>
  );
}

interface TokenSectionProps {
  text: string;
  value: string;
  loading: boolean;
  dataTestId: string;
}

/**
 * React writes `data-loading` out as "true" or "false", so a style rule has to compare the value,
 * not just test that the attribute exists. The `bdi` element isolates the text direction, which
 * keeps the number and its unit in order in right-to-left languages.
 */
function TokenSection({ text, value, loading, dataTestId }: TokenSectionProps) {
  return (
    <div>
      <dt>{text}</dt>
      <dd data-loading={loading} data-testid={dataTestId}>
        <bdi>{value}</bdi>
      </dd>
    </div>
  );
}
