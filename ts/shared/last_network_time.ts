/**
 * The setting that holds the last known time of the network, in milliseconds. The time is at least that late,
 * whatever the computer's clock says.
 */
export const LAST_NETWORK_TIME_ITEM = 'lastNetworkTime';
