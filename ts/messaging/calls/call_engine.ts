/** Leads the one call: joins its rules to the network, to the devices and to what the screens show. */
import { Data } from '../../data/data';
import { tr, tStripped } from '../../localization/locale_tools';
import { SnodePool } from '../../network/nodes/snode_pool';
import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/news';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { notifyIncomingCall } from '../conversations/notify';
import { ConvoHub } from '../conversations/registry';
import { removeMessage } from '../conversations/remove_message';
import type { MessageModel } from '../messages/message';
import type { Call } from './library/call';
import { Calls } from './library/calls';
import { PeerConnection } from './library/peer_connection';
import type { ConnectionEvents, OfferSignal } from './library/signals';
import {
  attachConnection,
  closeMedia,
  openMicrophone,
  prepareMedia,
  receiveMedia,
  setRemoteCamera,
} from './media';
import { addMissedCall, type OfferDetails } from './records';
import { findRelays, NoRelaysError, pushSignInNeeded } from './relays';
import { sendSignal, syncToSelf, uuidOf } from './signalling';

interface ReceivedOffer extends OfferDetails {
  /** rings, whoever it is from */
  hasPhoneMark: boolean;
}

const offerDetails = new WeakMap<OfferSignal, ReceivedOffer>();
/** Another device of ours may still say that it has taken the call. */
const missedCalls = new Map<bigint, Promise<MessageModel | undefined>>();
/** when the two first heard each other, by this computer's clock */
let connectedAt: number | undefined;

export const calls = new Calls({
  connect,
  send: sendSignal,
  tellOurDevices: syncToSelf,
  mayRing: call =>
    mayRing(call).catch(error => {
      log.error('[dudizuz calls] an incoming call could not be examined', error);
      return false;
    }),
  changed: follow,
  missed(call, isBusy) {
    if (isBusy) ToastUtils.pushedMissedCall(nameOf(call.peer));
    recordMissed(call);
  },
  takenAfterAll: callId => void forgetMissed(callId),
  now: NetworkTime.now,
});

/** Before the offer itself is received. */
export function noteOffer(offer: OfferSignal, details: ReceivedOffer): void {
  offerDetails.set(offer, details);
}

export const detailsOf = ({ offer }: Call): OfferDetails | undefined =>
  offer && offerDetails.get(offer);

/** The application ends. Whoever talks with us shall not wait; who calls us may reach another device. */
export function leaveCall(): void {
  const { current } = calls;
  if (current && current.state !== 'ringing') calls.end(current, 'hungUpHere');
}

/** In whole seconds; nothing as long as the two have not heard each other. */
export function getCurrentCallDuration(): number | undefined {
  return connectedAt && Math.floor((Date.now() - connectedAt) / 1000);
}

async function connect(
  call: Call,
  events: ConnectionEvents,
  isLastResort: boolean,
): Promise<PeerConnection> {
  const { id } = call;
  const connection = new PeerConnection(await findRelays(isLastResort), {
    ...events,
    cameraChanged: isOn => call.connection === connection && setRemoteCamera(isOn),
    arrives: (kind, stream) => call.connection === connection && receiveMedia(kind, stream),
  });
  if (!call.isOver && call.id === id) attachConnection(connection);
  return connection;
}

/** Only for those who know us, or whom we know. */
async function mayRing(call: Call): Promise<boolean> {
  const { peer, offer } = call;
  if (!window.getCallMediaPermissions()) {
    ToastUtils.pushedMissedCallCauseOfPermission(nameOf(peer));
    recordMissed(call);
    return false;
  }
  return (
    Boolean(offer && offerDetails.get(offer)?.hasPhoneMark) ||
    Boolean(ConvoHub.use().get(peer)?.isApproved()) ||
    Data.hasConversationOutgoingMessage(peer)
  );
}

function follow(call: Call): void {
  const { state, peer: pubkey } = call;
  log.info(`[dudizuz calls] call ${uuidOf(call.id)} -> ${state}`, call.endReason ?? '');
  switch (state) {
    case 'offering':
      findNodesOf(pubkey);
      tell('callChanged', { change: 'startingCallWith', pubkey });
      break;
    case 'ringing':
      findNodesOf(pubkey);
      void prepareMedia();
      tell('callChanged', { change: 'incomingCall', pubkey });
      void notify(pubkey);
      break;
    case 'connecting':
      void openMicrophone();
      break;
    case 'accepted':
      connectedAt ??= Date.now();
      tell('callChanged', { change: 'callConnected', pubkey });
      break;
    case 'reconnecting':
      tell('callChanged', { change: 'callReconnecting', pubkey });
      break;
    case 'ended':
      close(call);
  }
}

/** Before there is something to send, for which somebody waits. */
function findNodesOf(peer: string): void {
  SnodePool.getSwarmFor(peer).catch(error => {
    log.info('[dudizuz calls] the nodes of the other side are not found yet:', error);
  });
}

function close(call: Call): void {
  const { isIncoming, choice, endReason = '', error } = call;
  closeMedia();
  const hadConnection = connectedAt !== undefined;
  connectedAt = undefined;
  tell('callChanged', { change: 'endCall' });
  const isTakenElsewhere = endReason === 'acceptedElsewhere' || endReason === 'declinedElsewhere';
  if (isIncoming && choice !== 'accepted' && !isTakenElsewhere) recordMissed(call);
  if (endReason !== 'failed') return;
  log.warn('[dudizuz calls] the call has failed:', error);
  if (error instanceof NoRelaysError) pushSignInNeeded();
  else ToastUtils.pushToastError('callFailed', describeFailure(hadConnection, isIncoming));
}

function describeFailure(hadConnection: boolean, isIncoming: boolean): string {
  if (hadConnection) return tStripped('callsEnded');
  return isIncoming ? tStripped('callsErrorAnswer') : tStripped('callsErrorStart');
}

function recordMissed(call: Call): void {
  const record = addMissedCall(call.peer, detailsOf(call)).catch(error => {
    log.error('[dudizuz calls] a missed call was not recorded', error);
    return undefined;
  });
  if (call.choice !== 'declined') missedCalls.set(call.id, record);
}

async function forgetMissed(callId: bigint): Promise<void> {
  const message = await missedCalls.get(callId);
  missedCalls.delete(callId);
  const convo = message && ConvoHub.use().get(message.get('conversationId'));
  if (!convo) return;
  await removeMessage(convo, message.id);
  await convo.refreshInMemoryDetails();
}

async function notify(peer: string): Promise<void> {
  const convo = ConvoHub.use().get(peer);
  if (convo) await notifyIncomingCall(convo);
}

const nameOf = (id: string) => ConvoHub.use().get(id)?.getNicknameOrRealUsername() || tr('unknown');
