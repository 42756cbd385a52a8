/*
 * Sorts received call messages and hands those that still matter to the shared `calls` engine.
 * Messages from our own account only tell what another of our devices did with a call, while those
 * of other people go on as signals with the time they were sent. Unreadable messages, signals of
 * calls that are over and outdated offers end here.
 */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { TTL_DEFAULT } from '../../util/constants';
import { log } from '../../util/logger';
import type { BaseDecodedEnvelope } from '../receiving/envelopes';
import { trackReceiving } from '../receiving/receiving_work';
import { calls } from './call_engine';
import type { OfferDetails } from './library/call';
import { callIdOf, hasPhoneMark, readSignal } from './signalling';

const { Type } = PellamService.CallMessage;

/**
 * Handles a received signal of a call, such as an offer. Does not wait for the call itself, because later
 * messages are only handled after this function has returned.
 */
export function handleCallMessage(
  envelope: BaseDecodedEnvelope,
  message: PellamService.ICallMessage,
  details: Omit<OfferDetails, 'hasPhoneMark'>,
): void {
  const sender = envelope.getAuthor();
  const isOurs = UserUtils.isUsFromCache(sender);
  const { ANSWER, END_CALL, OFFER } = Type;
  if (isOurs && message.type !== ANSWER && message.type !== END_CALL) {
    log.info('Dropping incoming call from ourself');
    return;
  }
  const callId = callIdOf(message.uuid);
  const signal = readSignal(message);
  if (callId === undefined || !signal) {
    if (message.type === OFFER) log.info('[dudizuz calls] dropping an unreadable offer');
    return;
  }
  if (isOurs) {
    // Our own answers pass the first check but stop here: only a hang-up tells this device
    // something. Every kind except 'accepted' counts as declined.
    if (signal.type !== 'hangup') return;
    calls.receiveFromOurselves(callId, signal.kind === 'accepted' ? 'accepted' : 'declined');
    return;
  }
  if (calls.isOver(callId)) {
    log.info(`Dropping already rejected call from this device ${message.uuid}`);
    return;
  }
  const { sentAtMs } = envelope;
  const isOld = NetworkTime.now() - sentAtMs > TTL_DEFAULT.CALL_MESSAGE;
  // Age only matters for offers. An old hang-up must still get through, or its call would ring on.
  if (signal.type === 'offer' && isOld) {
    log.info(`Dropping incoming OFFER callMessage sent a while ago: ${sentAtMs}`);
    return;
  }
  const offerDetails = { ...details, hasPhoneMark: hasPhoneMark(message) };
  trackReceiving(calls.receive(sender, callId, signal, sentAtMs, offerDetails));
}
