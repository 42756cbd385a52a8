/**
 * The setting with the last known time of the network, in milliseconds. The current time is never earlier,
 * even if the computer's clock is wrong.
 */
export const LAST_NETWORK_TIME_ITEM = 'lastNetworkTime';
