/** Addresses that texts name. A deployment sets them here; hosts under ".invalid" are still to be given. */
export const NETWORK_DOWNLOAD_PAGE = 'https://vessa.invalid/download';
export const PRODUCT_DOWNLOAD_PAGE = 'https://zelto.invalid/download';
