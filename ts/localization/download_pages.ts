/** Addresses in texts. Replace hosts that end with ".invalid" before a release. */
export const NETWORK_DOWNLOAD_PAGE = 'https://vessa.invalid/download';
export const PRODUCT_DOWNLOAD_PAGE = 'https://zelto.invalid/download';
