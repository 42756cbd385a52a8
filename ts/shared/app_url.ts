import type { Deployment } from './deployment';
import { getDeployment } from './start_record';

/** The product's pages on the web. */
export const APP_URL = {
  get WEBSITE() {
    return read('WEBSITE');
  },
  get DONATE() {
    return read('DONATE_URL');
  },
  get GROUPS() {
    return read('GROUPS_URL');
  },
  get ACCOUNT_IDS() {
    return `${read('WEBSITE')}/account-ids`;
  },
  get TERMS_OF_SERVICE() {
    return `${read('WEBSITE')}/terms-of-service`;
  },
  get PRIVACY_POLICY() {
    return `${read('WEBSITE')}/privacy-policy`;
  },
  /** The start of the URL of release notes. Append the version. */
  get RELEASE_NOTES() {
    return read('RELEASE_NOTES_URL');
  },
  /** The start of the URL of a commit. Append its hash. */
  get COMMIT() {
    return read('COMMIT_URL');
  },
  get SUPPORT() {
    return read('SUPPORT_URL');
  },
  get FAQ() {
    return read('FAQ_URL');
  },
  get ONION_ROUTING() {
    return read('ONION_ROUTING_URL');
  },
  get TRANSLATE() {
    return read('TRANSLATE_URL');
  },
  get FEEDBACK() {
    return read('FEEDBACK_URL');
  },
  get NETWORK_DOCS() {
    return read('NETWORK_DOCS_URL');
  },
  get STAKING_DOCS() {
    return read('STAKING_DOCS_URL');
  },
  get TOKEN() {
    return read('TOKEN_URL');
  },
};

type Address = 'WEBSITE' | Extract<keyof Deployment, `${string}_URL`>;

const read = (name: Address) => getDeployment()?.[name] ?? '';
