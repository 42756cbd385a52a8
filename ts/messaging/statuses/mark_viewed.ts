import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { writeReceipt } from './bodies';
import { sendMarker } from './send';
import { STATUS_TTL_MS, type StatusRow, StatusStore } from './store';

const SHORTEST_LIFE = DURATION.MINUTES;

/** Marks a status as viewed. The first time, sends a receipt to the author if read receipts are enabled. */
export function markViewed({ author, ts, mine }: StatusRow): void {
  if (mine || !StatusStore.markViewed(author, ts)) return;
  if (!Storage.getBoolOr(SettingsKey.settingsReadReceipt, false)) return;
  void sendMarker([author], {
    body: writeReceipt(ts),
    ts: NetworkTime.now(),
    lifeMs: Math.max(SHORTEST_LIFE, ts + STATUS_TTL_MS - readExpiryClock()),
  });
}
