import { minimumGuardCount, ONION_REQUEST_HOPS } from '../onions/path_constants';

const minSnodePoolCount = minimumGuardCount * (ONION_REQUEST_HOPS + 1) * 2;

export const SnodePoolConstants = {
  /** How many service nodes the pool must contain, so that onion paths can be built. */
  minSnodePoolCount,
  /** If refreshing leaves fewer nodes than this, the pool is loaded from the seed nodes. */
  minSnodePoolCountBeforeRefreshFromSnodes: 2 * minSnodePoolCount,
  /**
   * When several nodes are asked for the list of all nodes, their lists must have this many nodes in common.
   * Networks on a single host have a lower limit.
   */
  requiredSnodesForAgreement: 24,
  /** If fewer nodes than this are left in a cached swarm, the swarm is looked up again. */
  minSwarmSnodeCount: 3,
};
