/** The settings of the deployment that the network code uses. */
import type { Deployment } from '../shared/deployment';
import { getDeployment } from '../shared/start_record';
import { getDataFeatureFlag } from '../util/feature_flags';

/**
 * The current deployment. Looks up each value when it is used, because tools and tests choose their network
 * after this module has loaded.
 */
export const DudizUZ: Readonly<Deployment> = new Proxy({} as Deployment, {
  get(_, name) {
    const deployment = getDeployment();
    if (!deployment) throw new Error('No network is configured');
    return deployment[name as keyof Deployment];
  },
});

/** Host names of our servers in lower case, like `URL.hostname`. */
export const SERVER_HOSTS = {
  get DEFAULT_FILE_SERVER() {
    return DudizUZ.FILE_SERVER_HOST.toLowerCase();
  },
  get NETWORK_SERVER() {
    return DudizUZ.NETWORK_SERVER.toLowerCase();
  },
};

/** The address that accepts JSON-RPC requests to the blockchain. */
export function getChainUrl(): string {
  return `${DudizUZ.ACCOUNT_SERVICE_ORIGIN}/evm`;
}

/** Returns true for test networks whose nodes all run on one computer, and so share one subnet. */
export function isSingleHostNetwork(): boolean {
  return DudizUZ.SINGLE_HOST_NETWORK || Boolean(getDataFeatureFlag('useLocalDevNet'));
}

export function getSeedNodeList(): string[] {
  const localSeed = getDataFeatureFlag('useLocalDevNet');
  return localSeed ? [localSeed] : DudizUZ.SEED_URLS;
}
