import { minimumGuardCount, ONION_REQUEST_HOPS } from '../onions/path_constants';

const minSnodePoolCount = minimumGuardCount * (ONION_REQUEST_HOPS + 1) * 2;

export const SnodePoolConstants = {
  /** The floor of a usable pool. */
  minSnodePoolCount,
  /** A pool that nodes agreed on and that is smaller than this gives way to the seed's list. */
  minSnodePoolCountBeforeRefreshFromSnodes: 2 * minSnodePoolCount,
  /** How many nodes the answers must have in common, unless all nodes share one host. */
  requiredSnodesForAgreement: 24,
  /** A remembered swarm of which fewer nodes are left is looked up again. */
  minSwarmSnodeCount: 3,
};
