/**
 * The call that rings, kept until it is answered or recorded. If the application quits or dies meanwhile,
 * the next start rings again or records a missed call: the network delivers an offer only once.
 */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/news';
import { DURATION } from '../../util/constants';
import { fromBase64ToArray, fromUInt8ArrayToBase64 } from '../../util/string';
import type { Call, OfferDetails } from './library/call';
import type { Calls } from './library/calls';
import { callIdOf, uuidOf } from './signalling';

/** How long a start waits for the network's time, without which an old call may seem new. */
const LONGEST_WAIT_FOR_TIME = 10 * DURATION.SECONDS;

interface KeptRing {
  peer: string;
  uuid: string;
  isVideo: boolean;
  offer: string;
  sentAt: number;
  details?: OfferDetails;
}

export async function keepRing({ peer, id, isVideo, offer, offerDetails, theirTime }: Call) {
  const ring: KeptRing = {
    peer,
    uuid: uuidOf(id),
    isVideo,
    offer: fromUInt8ArrayToBase64(offer!.blob),
    sentAt: theirTime,
    details: offerDetails,
  };
  await Storage.put(SettingsKey.ringingCall, ring);
}

export async function forgetRing(callId: bigint): Promise<void> {
  const kept = Storage.get<KeptRing>(SettingsKey.ringingCall);
  if (kept?.uuid === uuidOf(callId)) await Storage.remove(SettingsKey.ringingCall);
}

/** At start. */
export async function resumeRing(calls: Calls): Promise<void> {
  const kept = Storage.get<KeptRing>(SettingsKey.ringingCall);
  const callId = callIdOf(kept?.uuid);
  if (!kept || callId === undefined) return;
  if (!NetworkTime.isKnown()) await waitForNetworkTime();
  const { peer, isVideo, sentAt, details } = kept;
  const blob = fromBase64ToArray(kept.offer);
  await calls.receive(peer, callId, { type: 'offer', isVideo, blob }, sentAt, details);
  if (calls.current?.id !== callId) await forgetRing(callId);
}

function waitForNetworkTime(): Promise<void> {
  return new Promise(resolve => {
    const end = listen('networkTimeChanged', () => finish());
    const timer = setTimeout(() => finish(), LONGEST_WAIT_FOR_TIME);
    const finish = () => {
      end();
      clearTimeout(timer);
      resolve();
    };
  });
}
