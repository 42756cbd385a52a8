/*
 * Assembles the settings with which a client finds the servers of a local network and their public
 * keys. Host names are fixed in `HOSTS`, while origins and keys differ between networks and come
 * in as arguments. The registry address is the constant that the simulated chain answers for, so
 * name lookups of a client reach that chain.
 */
import { REGISTRY } from './account_service/abi';
import type { Identity } from './identity';

/** The configuration that a client needs for a network, with the names that clients use. */
export interface Deployment {
  SEED_URLS: string[];
  SEED_CERTIFICATES: Record<string, string>;
  FILE_SERVER_HOST: string;
  FILE_SERVER_ED_PK: string;
  FILE_SERVER_X_PK: string;
  VELTRO_HOST: string;
  VELTRO_ED_PK: string;
  VELTRO_X_PK: string;
  TOLVAN_DOMAIN: string;
  TOLVAN_LEGACY_IP: string;
  TOLVAN_X_PK: string;
  NETWORK_SERVER: string;
  NETWORK_SERVER_X_PK: string;
  ACCOUNT_SERVICE_ORIGIN: string;
  ENS_REGISTRY: string;
  GIF_HOST: string;
  SINGLE_HOST_NETWORK: boolean;
  SNODE_AGREEMENT: number;
  PUBLIC_COMMUNITY_HOST: string;
  RELEASE_KEY: string;
}

/**
 * The chain also asks for its faults under `HOSTS.accounts`, so use these constants instead of
 * repeating the names.
 */
export const HOSTS = {
  files: 'files.devnet.test',
  moreFiles: 'files2.devnet.test',
  communities: 'communities.devnet.test',
  plainCommunities: 'plain-communities.devnet.test',
  information: 'network.devnet.test',
  accounts: 'accounts.devnet.test',
  site: 'site.devnet.test',
};

/**
 * `identityOf` must know the two file hosts, the communities and the information host.
 * `siteOrigin` has to be a complete URL, since `new URL` throws otherwise; its port, if given,
 * stays part of `GIF_HOST`.
 */
export function describeDeployment(
  seedUrl: string,
  accountServiceOrigin: string,
  siteOrigin: string,
  identityOf: (host: string) => Identity,
): Deployment {
  const files = identityOf(HOSTS.files);
  const moreFiles = identityOf(HOSTS.moreFiles);
  return {
    SEED_URLS: [seedUrl],
    SEED_CERTIFICATES: {},
    FILE_SERVER_HOST: HOSTS.files,
    FILE_SERVER_ED_PK: files.ed25519,
    FILE_SERVER_X_PK: files.x25519,
    VELTRO_HOST: HOSTS.moreFiles,
    VELTRO_ED_PK: moreFiles.ed25519,
    VELTRO_X_PK: moreFiles.x25519,
    TOLVAN_DOMAIN: HOSTS.communities,
    TOLVAN_LEGACY_IP: '',
    TOLVAN_X_PK: identityOf(HOSTS.communities).x25519,
    NETWORK_SERVER: HOSTS.information,
    NETWORK_SERVER_X_PK: identityOf(HOSTS.information).x25519,
    ACCOUNT_SERVICE_ORIGIN: accountServiceOrigin,
    ENS_REGISTRY: REGISTRY,
    GIF_HOST: new URL(siteOrigin).host,
    SINGLE_HOST_NETWORK: true,
    SNODE_AGREEMENT: 12,
    PUBLIC_COMMUNITY_HOST: HOSTS.communities,
    RELEASE_KEY: '',
  };
}
