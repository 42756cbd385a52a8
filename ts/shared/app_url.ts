import { getDeployment } from './start_record';

/** The product's pages on the web. */
export const APP_URL = {
  get DONATE() {
    return getDeployment()?.DONATE_URL ?? '';
  },
  get GROUPS() {
    return getDeployment()?.GROUPS_URL ?? '';
  },
  get ACCOUNT_IDS() {
    return `${getDeployment()?.WEBSITE ?? ''}/account-ids`;
  },
  get TERMS_OF_SERVICE() {
    return `${getDeployment()?.WEBSITE ?? ''}/terms-of-service`;
  },
  get PRIVACY_POLICY() {
    return `${getDeployment()?.WEBSITE ?? ''}/privacy-policy`;
  },
};
