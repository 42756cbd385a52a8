/**
 * Stores a call while it rings, because the network delivers an offer only once. If the application quits or
 * crashes meanwhile, the next start rings again or records a missed call.
 */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { fromBase64ToArray, fromUInt8ArrayToBase64 } from '../../util/string';
import type { Call, OfferDetails } from './library/call';
import type { Calls } from './library/calls';
import { callIdOf, uuidOf } from './signalling';

const LONGEST_POLL = 10 * DURATION.SECONDS;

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

/**
 * Lets a stored call ring again after a restart. Polls first, since the caller may have hung up or another
 * device may have taken the call.
 */
export async function resumeRing(calls: Calls, poll: () => Promise<void>): Promise<void> {
  const kept = Storage.get<KeptRing>(SettingsKey.ringingCall);
  const callId = callIdOf(kept?.uuid);
  if (!kept || callId === undefined) return;
  await timeout(poll(), LONGEST_POLL).catch(error => {
    log.info('[dudizuz calls] resuming an interrupted call, although polling failed:', error);
  });
  const { peer, isVideo, sentAt, details } = kept;
  const blob = fromBase64ToArray(kept.offer);
  await calls.receive(peer, callId, { type: 'offer', isVideo, blob }, sentAt, details);
  if (calls.current?.id !== callId) await forgetRing(callId);
}
