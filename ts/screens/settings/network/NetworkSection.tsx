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
import {
  NodeGraph1,
  NodeGraph2,
  NodeGraph3,
  NodeGraph4,
  NodeGraph5,
  NodeGraph6,
  NodeGraph7,
  NodeGraph8,
  NodeGraph9,
  NodeGraph10,
} from './drawings/node_graphs';
import { useFigure, useIsBusy, writeCount, writeDollars, writeWithDigits } from './figures';
import styles from './network.module.css';
import { useSecuringNodesCount } from './use_securing_nodes_count';

const nodeGraphs = [
  NodeGraph1,
  NodeGraph2,
  NodeGraph3,
  NodeGraph4,
  NodeGraph5,
  NodeGraph6,
  NodeGraph7,
  NodeGraph8,
  NodeGraph9,
  NodeGraph10,
];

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

/** Our swarm; of a large one, ten nodes are drawn. */
function NodeImage() {
  const { swarmNodeCount, dataIsStale } = useSecuringNodesCount();
  const isFakeRefreshing = useInfoFakeRefreshing();
  const NodeGraph = nodeGraphs.at(Math.min(swarmNodeCount ?? 0, nodeGraphs.length) - 1);
  return (
    <div className={styles.image} data-testid="swarm-image">
      {swarmNodeCount && NodeGraph && !dataIsStale && !isFakeRefreshing ? (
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
      <div>
        <Localizer token="vessaNetworkNodesSwarm" />
        <span data-testid="your-swarm-amount">
          {canShow && !isFetching ? swarmNodeCount : <AnimatedSpinnerIcon size="huge" />}
        </span>
      </div>
      <div>
        <Localizer token="vessaNetworkNodesSecuring" />
        <span data-testid="nodes-securing-amount">
          {canShow ? writeCount(securingNodesCount) : <AnimatedSpinnerIcon size="huge" />}
        </span>
      </div>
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
    <div className={styles.block}>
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
      <span>{tr('vessaNetworkCurrentPrice')}</span>
      <b data-testid="current-price-amount">
        <bdi>
          {price.write(dollars => `$${writeWithDigits(dollars, 2)} ${tEnglish('usdNameShort')}`)}
        </bdi>
      </b>
      <small>{tr('tokenNameLong')}</small>
    </div>
  );
}

function SecuredByBlock() {
  const tokens = useFigure(useNetworkStakedTokens());
  const dollars = useFigure(useNetworkStakedUSD());
  return (
    <div className={styles.block}>
      <span>{tr('vessaNetworkSecuredBy')}</span>
      <b data-testid="network-secured-amount">
        <bdi>{tokens.write(count => `${writeCount(count)} ${tr('tokenNameShort')}`)}</bdi>
      </b>
      <small>
        <bdi>{dollars.write(writeDollars, `$- ${tr('usdNameShort')}`)}</bdi>
      </small>
    </div>
  );
}
