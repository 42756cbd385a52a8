import type { ReactNode } from 'react';
import { formatDateWithLocale } from '../../../localization/formats/generics';
import { tEnglish, tr } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import { getAppDispatch } from '../../../store/hooks';
import {
  useDataIsStale,
  useNetworkStakedTokens,
  useNetworkStakedUSD,
  usePriceTimestamp,
  useUSDPrice,
} from '../../../store/network/network_data';
import { useInfoFakeRefreshing, useInfoLoading } from '../../../store/network/network_page';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { AnimatedSpinnerIcon } from '../../../ui/loading/AnimatedSpinnerIcon';
import { VessaTooltip } from '../../../ui/popover/VessaTooltip';
import { Localizer } from '../../../ui/text/Localizer';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import * as drawings from './drawings/node_graphs';
import { useFigure, useIsBusy, writeCount, writeDollars, writeWithDigits } from './figures';
import styles from './network.module.css';
import { useSecuringNodesCount } from './use_securing_nodes_count';

const nodeGraphs: Partial<Record<string, typeof drawings.NodeGraph1>> = { ...drawings };
const MOST_DRAWN_NODES = 10;

export function NetworkSection() {
  const dispatch = getAppDispatch();
  return (
    <section className={styles.section}>
      <h2>{tr('networkName')}</h2>
      <button
        type="button"
        className={`${styles.link} ${focusVisibleOutline}`}
        data-testid="learn-more-network-link"
        onClick={() => showLinkVisitWarningDialog(APP_URL.NETWORK_DOCS, dispatch)}
      >
        <Localizer token="vessaNetworkDescription" icon={LUCIDE_ICONS_UNICODE.EXTERNAL_LINK_ICON} />
      </button>
      <div className={styles.grid}>
        <NodeImage />
        <NodesStats />
        <CurrentPriceBlock />
        <SecuredByBlock />
      </div>
    </section>
  );
}

/** Our swarm. */
function NodeImage() {
  const { swarmNodeCount, dataIsStale } = useSecuringNodesCount();
  const isFakeRefreshing = useInfoFakeRefreshing();
  const NodeGraph = nodeGraphs[`NodeGraph${Math.min(swarmNodeCount ?? 0, MOST_DRAWN_NODES)}`];
  return (
    <div className={styles.image} data-testid="swarm-image">
      {NodeGraph && !dataIsStale && !isFakeRefreshing ? (
        <NodeGraph />
      ) : (
        <div className={styles.imageFrame}>
          <AnimatedSpinnerIcon size="huge2" />
        </div>
      )}
    </div>
  );
}

function NodesStats() {
  const { swarmNodeCount, securingNodesCount, dataIsStale } = useSecuringNodesCount();
  const isFetching = useInfoLoading();
  const isFakeRefreshing = useInfoFakeRefreshing();
  const canShow = !dataIsStale && !isFakeRefreshing && securingNodesCount !== null;
  return (
    <div className={styles.counts}>
      <NodeCount
        label={<Localizer token="vessaNetworkNodesSwarm" />}
        count={canShow && !isFetching && swarmNodeCount}
        dataTestId="your-swarm-amount"
      />
      <NodeCount
        label={<Localizer token="vessaNetworkNodesSecuring" />}
        count={canShow && writeCount(securingNodesCount)}
        dataTestId="nodes-securing-amount"
      />
    </div>
  );
}

interface NodeCountProps {
  label: ReactNode;
  /** As long as there is none, it is being found out. */
  count: number | string | false | null;
  dataTestId: string;
}

function NodeCount({ label, count, dataTestId }: NodeCountProps) {
  return (
    <div>
      {label}
      <span data-testid={dataTestId}>{count || <AnimatedSpinnerIcon size="huge" />}</span>
    </div>
  );
}

function CurrentPriceBlock() {
  const price = useFigure(useUSDPrice());
  const timestamp = usePriceTimestamp();
  const isBusy = useIsBusy();
  const isStale = useDataIsStale();
  const dateTime = timestamp
    ? formatDateWithLocale({
        date: new Date(timestamp * 1000),
        formatStr: 'd MMM yyyy hh:mm a',
      })
    : '-';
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

function SecuredByBlock() {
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

interface BlockProps {
  label: string;
  value: string;
  note: string;
  dataTestId: string;
  children?: ReactNode;
}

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
