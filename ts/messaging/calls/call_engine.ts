/**
 * Runs the current call: connects the rules in `library/calls.ts` to the network, the devices and the
 * screens.
 */
import { Data } from '../../data/data';
import { tStripped } from '../../localization/locale_tools';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { SnodePool } from '../../network/nodes/snode_pool';
import { NetworkTime } from '../../network/storage/network_time';
import { listen, tell } from '../../shared/events';
import { ToastUtils } from '../../shared/notices';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { finishBeforeClosing } from '../../util/unfinished_work';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import { notifyIncomingCall } from '../conversations/notify';
import { ConvoHub } from '../conversations/registry';
import { Notifications } from '../notifications/notifications';
import { trackReceiving } from '../receiving/receiving_work';
import { forgetRing, keepRing, resumeRing } from './kept_ring';
import type { Call } from './library/call';
import { Calls } from './library/calls';
import { PeerConnection } from './library/peer_connection';
import type { ConnectionEvents } from './library/signals';
import { CallMedia } from './media';
import { addMissedCall, removeMissedCall } from './records';
import { findRelays, NoRelaysError, pushSignInNeeded } from './relays';
import { sendSignal, syncToSelf, uuidOf } from './signalling';

const LONGEST_HANGUP = 5 * DURATION.SECONDS;

/** The ids of calls that another device of ours has accepted or declined. */
const takenElsewhere = new Set<bigint>();

export const calls = new Calls({
  connect,
  send,
  tellOurDevices: syncToSelf,
  mayRing: call =>
    mayRing(call).catch(error => {
      log.error('[dudizuz calls] could not decide whether an incoming call may ring', error);
      return false;
    }),
  changed: follow,
  missed: (call, isBusy) =>
    recordMissed(call, () => isBusy && ToastUtils.pushedMissedCall(nameOf(call.peer))),
  takenElsewhere(callId) {
    takenElsewhere.add(callId);
    removeMissedCall(callId).catch(error => {
      log.error(
        '[dudizuz calls] could not remove the missed call that another device has taken',
        error,
      );
    });
  },
  now: NetworkTime.now,
});

listen('contactBlocked', peer => endCallWith(peer));
listen('contactDeleted', peer => {
  if (calls.current?.peer === peer) calls.current.isUnrecorded = true;
  endCallWith(peer);
});
listen('windowHidden', leaveCall);
listen('mediaPermissionsChanged', () => {
  if (!window.getCallMediaPermissions() && calls.current) endCallWith(calls.current.peer);
});

export const goOnRinging = (poll: () => Promise<void>) => resumeRing(calls, poll);

/**
 * Ends the current call, for example because the window was closed, even if the application goes on in the
 * tray. An incoming call goes on ringing, so that the user can still answer it here, on another device or
 * after a restart.
 */
export function leaveCall(): void {
  const { current } = calls;
  if (current && current.state !== 'ringing') calls.end(current, 'hungUpHere');
}

/** Returns how long the current call has lasted, in whole seconds, or undefined until it is connected. */
export function getCurrentCallDuration(): number | undefined {
  const together = calls.current && getTimeTogether(calls.current);
  return together && Math.floor(together / 1000);
}

const getTimeTogether = ({ connectedAt }: Call): number | undefined =>
  connectedAt && performance.now() - connectedAt;

/**
 * Sends a signal. The page doesn't close until a hang-up is sent. Otherwise the other side would go on
 * ringing.
 */
function send(...[peer, callId, signal, isWanted]: Parameters<typeof sendSignal>) {
  const sending = sendSignal(peer, callId, signal, isWanted);
  if (signal.type === 'hangup') {
    finishBeforeClosing(timeout(sending, LONGEST_HANGUP)).catch(error => {
      log.warn('[dudizuz calls] sending a hang-up timed out:', error);
    });
  }
  return sending;
}

function endCallWith(peer: string): void {
  const { current } = calls;
  if (current?.peer !== peer) return;
  if (current.state === 'ringing') calls.decline(current);
  else calls.end(current, 'hungUpHere');
}

async function connect(
  call: Call,
  events: ConnectionEvents,
  isLastResort: boolean,
): Promise<PeerConnection> {
  const { id, media } = call;
  const relays = await findRelays(isLastResort).finally(() => {
    // Only signed-in users get relays. If we were signed out while the call was ringing, another device has
    // to take it.
    if (call.state === 'ringing' && !zeltoAccount()) {
      calls.end(call, 'missed');
      pushSignInNeeded();
    }
  });
  const connection = new PeerConnection(relays, {
    ...events,
    cameraChanged: isOn => call.connection === connection && media?.setRemoteCamera(isOn),
    arrives: (kind, stream) => call.connection === connection && media?.receive(kind, stream),
  });
  if (!call.isOver && call.id === id) media?.attach(connection);
  return connection;
}

/**
 * Returns true if an incoming call may ring. Blocked people are ignored. Calls from strangers only ring if
 * they are marked (`hasPhoneMark`). If calls are switched off here or the user is signed out, records a
 * missed call.
 */
async function mayRing(call: Call): Promise<boolean> {
  const { peer, offerDetails } = call;
  const isKnown =
    !BlockedNumberController.isBlocked(peer) &&
    (offerDetails?.hasPhoneMark ||
      ConvoHub.use().get(peer)?.isApproved() ||
      (await Data.hasConversationOutgoingMessage(peer)));
  if (!isKnown) return false;
  const isAllowed = window.getCallMediaPermissions();
  if (isAllowed && zeltoAccount()) return true;
  await recordMissed(call, () =>
    isAllowed ? pushSignInNeeded() : ToastUtils.pushedMissedCallCauseOfPermission(nameOf(peer)),
  );
  return false;
}

function follow(call: Call): void {
  const { state, peer: pubkey } = call;
  log.info(`[dudizuz calls] call ${uuidOf(call.id)} -> ${state}`, call.endReason ?? '');
  switch (state) {
    case 'offering':
      call.media = new CallMedia();
      findNodesOf(pubkey);
      tell('callChanged', { change: 'startingCallWith', pubkey });
      break;
    case 'ringing':
      call.media = new CallMedia();
      trackReceiving(keepRing(call));
      findNodesOf(pubkey);
      tell('callChanged', { change: 'incomingCall', pubkey });
      void notify(call);
      break;
    case 'connecting':
      void forgetRing(call.id);
      void call.media?.openMicrophone();
      break;
    case 'accepted':
      call.connectedAt ??= performance.now();
      tell('callChanged', { change: 'callConnected', pubkey });
      break;
    case 'reconnecting':
      tell('callChanged', { change: 'callReconnecting', pubkey });
      break;
    case 'ended':
      close(call);
  }
}

/**
 * Looks up in advance which nodes store the other person's messages, so that the first signal is sent without
 * delay.
 */
function findNodesOf(peer: string): void {
  SnodePool.getSwarmFor(peer).catch(error => {
    log.info('[dudizuz calls] could not look up the nodes of the other side:', error);
  });
}

function close(call: Call): void {
  const { peer, isIncoming, choice, endReason = '', error } = call;
  Notifications.clearByMessageId(uuidOf(call.id));
  const togetherMs = getTimeTogether(call);
  const hasRungThere = !isIncoming && call.isOfferSent && endReason !== 'failed';
  const goodbye =
    togetherMs !== undefined || hasRungThere ? { pubkey: peer, togetherMs } : undefined;
  tell('callChanged', { change: 'endCall', goodbye });
  const isTakenElsewhere = endReason === 'acceptedElsewhere' || endReason === 'declinedElsewhere';
  const isMissed = isIncoming && choice !== 'accepted' && !isTakenElsewhere && !call.isUnrecorded;
  trackReceiving(isMissed ? recordMissed(call) : forgetRing(call.id));
  if (endReason !== 'failed') return;
  log.warn('[dudizuz calls] call failed:', error);
  if (error instanceof NoRelaysError) pushSignInNeeded();
  else
    ToastUtils.pushToastError('callFailed', describeFailure(togetherMs !== undefined, isIncoming));
}

function describeFailure(hadConnection: boolean, isIncoming: boolean): string {
  if (hadConnection) return tStripped('callsEnded');
  return isIncoming ? tStripped('callsErrorAnswer') : tStripped('callsErrorStart');
}

/** Records a missed call, then calls `tellUser`. */
async function recordMissed(call: Call, tellUser?: () => unknown): Promise<void> {
  try {
    await addMissedCall(call);
    await forgetRing(call.id);
    // While the call was being recorded, we may have learned that another device has taken it. This is common
    // after this computer was offline.
    if (takenElsewhere.has(call.id)) await removeMissedCall(call.id);
  } catch (error) {
    log.error('[dudizuz calls] could not record a missed call', error);
  }
  if (!takenElsewhere.has(call.id)) tellUser?.();
}

async function notify(call: Call): Promise<void> {
  const convo = ConvoHub.use().get(call.peer);
  if (convo) await notifyIncomingCall(convo, uuidOf(call.id), () => call.state === 'ringing');
}

const nameOf = (id: string) => ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id);
