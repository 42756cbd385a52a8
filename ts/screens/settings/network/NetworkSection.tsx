/*
 * Renders the network part of the page: a link to the documentation, a picture of the swarm, two
 * node counts and two price blocks. The picture and the counts each call `useSecuringNodesCount`
 * and decide for themselves whether the result may be shown. Stale data and a fake refresh replace
 * both with spinners, so the parts agree although they share no props.
 */
import type { ReactNode } from 'react';
import { tr } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import { useAppDispatch } from '../../../store/hooks';
import { useInfoFakeRefreshing, useInfoLoading } from '../../../store/network/network_page';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { AnimatedSpinnerIcon } from '../../../ui/loading/AnimatedSpinnerIcon';
import { Localizer } from '../../../ui/text/Localizer';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import * as drawings from './drawings/node_graphs';
import { writeCount } from './figures';
import styles from './network.module.css';
import { CurrentPriceBlock, SecuredByBlock } from './price_blocks';
import { useSecuringNodesCount } from './use_securing_nodes_count';

/**
 * Spreading the module gives an object keyed by export name, so a drawing can be found by a name
 * built at run time. `Partial` makes the lookup possibly undefined, which forces callers to handle
 * a missing drawing.
 */
const nodeGraphs: Partial<Record<string, typeof drawings.NodeGraph1>> = { ...drawings };
const MOST_DRAWN_NODES = 10;

export function NetworkSection() {
  const dispatch = useAppDispatch();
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

/** A picture of a network with as many nodes as our swarm has. */
function NodeImage() {
  const { swarmNodeCount, dataIsStale } = useSecuringNodesCount();
  const isFakeRefreshing = useInfoFakeRefreshing();
  // A swarm of 7 gives `NodeGraph7`, and one of 12 is capped to `NodeGraph10`. An unknown or empty
  // swarm gives `NodeGraph0`, which does not exist, so the spinner is drawn instead.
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
  // The securing count is an estimate: a swarm of 5, 2 onion paths, and 10 conversations plus 3
  // groups give 5 + 3 * 2 + 6 * 13 = 89, or the network size if that is smaller.
  const { swarmNodeCount, securingNodesCount, dataIsStale } = useSecuringNodesCount();
  const isFetching = useInfoLoading();
  const isFakeRefreshing = useInfoFakeRefreshing();
  // The null check also narrows the type, which lets `writeCount` take the count below. The swarm
  // count has the extra condition `!isFetching`, so during an ordinary fetch it turns into a
  // spinner while the securing count stays.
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
  /** The number of nodes. A spinner is shown if it is missing. */
  count: number | string | false | null;
  dataTestId: string;
}

/**
 * The `||` treats false, null, an empty string and 0 alike, so a count of zero shows the spinner
 * and not "0".
 */
function NodeCount({ label, count, dataTestId }: NodeCountProps) {
  return (
    <div>
      {label}
      <span data-testid={dataTestId}>{count || <AnimatedSpinnerIcon size="huge" />}</span>
    </div>
  );
}
