/** The clock by which messages disappear, and by which screens count down. */
import { Storage } from '../../data/storage';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/news';

const LAST_OFFSET_ITEM = 'lastNetworkTimeOffset';

/**
 * In milliseconds. Until the network has told its time, the computer's own may be wrong as it was the
 * last time, or set right since: the earlier of the two lets no message go too soon.
 */
export function readExpiryClock(): number {
  if (NetworkTime.isKnown()) return NetworkTime.now();
  const localNow = Date.now();
  return Math.min(localNow, localNow - Storage.get(LAST_OFFSET_ITEM, 0));
}

/** Calls back whenever that clock has jumped. */
export function followNetworkTime(onChange: () => void): void {
  listen('networkTimeChanged', () => {
    void Storage.put(LAST_OFFSET_ITEM, NetworkTime.getLatestTimestampOffset());
    onChange();
  });
}
