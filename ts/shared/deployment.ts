/**
 * All hosts, keys and addresses that depend on the deployment. They are in the `deployment` record of the
 * files in `config/`. In development, the local network provides them if there is no such record.
 */
export interface Deployment {
  /** The URLs of the seed nodes. Each ends with "/", because the path of a request is appended to it. */
  SEED_URLS: string[];
  /** certificates of the seed nodes reached over TLS, as PEM texts by host name */
  SEED_CERTIFICATES: Record<string, string>;
  /** host of the default file server, without scheme and port, and its Ed25519 and X25519 keys in hex */
  FILE_SERVER_HOST: string;
  FILE_SERVER_ED_PK: string;
  FILE_SERVER_X_PK: string;
  /** the alternate file server */
  VELTRO_HOST: string;
  VELTRO_ED_PK: string;
  VELTRO_X_PK: string;
  /** the default community server: its domain, its former IP address, and its X25519 key */
  TOLVAN_DOMAIN: string;
  TOLVAN_LEGACY_IP: string;
  TOLVAN_X_PK: string;
  /** host of the network-information server and its X25519 key */
  NETWORK_SERVER: string;
  NETWORK_SERVER_X_PK: string;
  /**
   * The scheme and host of the account service, without a slash at the end. Requests to the blockchain are
   * sent there, too.
   */
  ACCOUNT_SERVICE_ORIGIN: string;
  /** the address of the blockchain contract that maps Zeltolines to their owners */
  ENS_REGISTRY: string;
  /**
   * Never change these labels. The keys of wallets and accounts are derived from them, so users would lose
   * access to their money.
   */
  WALLET_LABEL: string;
  ACCOUNT_LABEL: string;
  /** The host of the GIF provider, with the port if it isn't the usual one. */
  GIF_HOST: string;
  /**
   * True if all nodes run on one host, as in a test network. Otherwise, the nodes of an onion path have to be
   * in different subnets.
   */
  SINGLE_HOST_NETWORK: boolean;
  /**
   * To refresh the list of all nodes, we compare the lists of several nodes. On a network with a single host,
   * at least this many nodes must be in all of them.
   */
  SNODE_AGREEMENT: number;
  /** The host of public communities. URLs on this host are never treated as those of a file server. */
  PUBLIC_COMMUNITY_HOST: string;
  /** the maker's web site, without a slash at its end */
  WEBSITE: string;
  /** hosts of the maker's other sites; the application stores which of their pages the user has opened */
  OTHER_WEBSITE_HOSTS: string[];
  /** The start of links to a Zeltoline's page, without a slash at its end. */
  LINE_LINK_ORIGIN: string;
  /** The page for donations. */
  DONATE_URL: string;
  /** The start of the URL of release notes. Append the version. */
  RELEASE_NOTES_URL: string;
  /** The start of the URL of a commit. Append its hash. */
  COMMIT_URL: string;
  SUPPORT_URL: string;
  FAQ_URL: string;
  /** the explanation of onion routing */
  ONION_ROUTING_URL: string;
  /** where people help with the translations */
  TRANSLATE_URL: string;
  FEEDBACK_URL: string;
  NETWORK_DOCS_URL: string;
  STAKING_DOCS_URL: string;
  TOKEN_URL: string;
  /** The explanation why legacy groups are read-only. */
  GROUPS_URL: string;
  /** Ed25519 key in hex that signs releases; without it no update is ever offered */
  RELEASE_KEY: string;
}

/** Returns false if all seed nodes are placeholders, whose host names end with ".invalid". */
export function isDeploymentConfigured(deployment: Deployment): boolean {
  return deployment.SEED_URLS.some(url => !new URL(url).hostname.endsWith('.invalid'));
}
