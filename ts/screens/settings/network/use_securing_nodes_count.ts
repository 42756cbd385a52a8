import { useEffect } from 'react';
import { SnodePool } from '../../../network/nodes/snode_pool';
import {
  getGroupConversationsCount,
  getLeftPaneConversationIdsCount,
} from '../../../store/conversations/list';
import { useAppSelector } from '../../../store/hooks';
import { useDataIsStale, useNetworkSize } from '../../../store/network/network_data';
import { getOnionPathsCount } from '../../../store/network/onion_paths';
import { useOurPkStr } from '../../../store/user/selectors';
import { DURATION } from '../../../util/constants';
import { getDataFeatureFlagMemo } from '../../../util/feature_flags';
import { log } from '../../../util/logger';
import { useForceUpdate } from '../../common/hooks/use_force_update';

const NODES_IN_PATH = 3;
const NODES_IN_SWARM = 6;

/**
 * Returns the number of nodes in our swarm, and an estimate of all nodes that take part in our chats. These
 * are our swarm, the onion paths, and the swarms of our contacts and groups.
 */
export function useSecuringNodesCount() {
  const us = useOurPkStr();
  const conversationCount = useAppSelector(getLeftPaneConversationIdsCount);
  const groupCount = useAppSelector(getGroupConversationsCount);
  const pathCount = useAppSelector(getOnionPathsCount);
  const networkSize = useNetworkSize();
  const dataIsStale = useDataIsStale();
  if (!networkSize) log.debug('[useSecuringNodesCount] networkSize is not defined');
  const swarmNodeCount =
    getDataFeatureFlagMemo('mockNetworkPageNodeCount') ?? SnodePool.getCachedSwarmSizeForPubkey(us);
  useRendersUntil(Boolean(swarmNodeCount));
  const estimate =
    swarmNodeCount === null
      ? null
      : swarmNodeCount +
        NODES_IN_PATH * pathCount +
        NODES_IN_SWARM * (conversationCount + groupCount);
  const securingNodesCount = networkSize && estimate ? Math.min(networkSize, estimate) : null;
  return { securingNodesCount, swarmNodeCount, dataIsStale };
}

/** Renders the component every second until the value is known, since the cached swarms have no events. */
function useRendersUntil(isKnown: boolean): void {
  const forceUpdate = useForceUpdate();
  useEffect(() => {
    if (isKnown) return undefined;
    const timer = setInterval(forceUpdate, DURATION.SECONDS);
    return () => clearInterval(timer);
  }, [isKnown, forceUpdate]);
}
