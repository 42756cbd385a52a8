/**
 * The setting that stores the last known time of the network, in milliseconds. The application never assumes
 * an earlier time, even if the computer's clock is wrong.
 */
export const LAST_NETWORK_TIME_ITEM = 'lastNetworkTime';
