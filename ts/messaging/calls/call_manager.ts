/** What the user can do with calls. */
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/events';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { handleAcceptConversationRequestWithoutConfirm } from '../conversations/accept_request';
import { ConvoHub } from '../conversations/registry';
import { calls, getCurrentCallDuration } from './call_engine';
import type { Call } from './library/call';
import { addAnsweredCall, addStartedCall, markMissedCallsRead, raise } from './records';
import { pushSignInNeeded } from './relays';

/**
 * The notice that we have accepted the message request is dated this much before the call, so that the chat
 * shows it above the call.
 */
const APPROVAL_LEAD_MS = 100;

export const CallManager = {
  USER_callRecipient,
  USER_acceptIncomingCallRequest,
  USER_rejectIncomingCallRequest,
  USER_hangup,
  getCurrentCallDuration,
  selectAudioInputByDeviceId: async (id: string) => void (await findMedia()?.selectMicrophone(id)),
  selectAudioOutputByDeviceId: async (id: string) => findMedia()?.selectSpeaker(id),
  selectCameraByDeviceId: async (id: string) => findMedia()?.selectCamera(id),
};

const findMedia = () => calls.current?.media;

async function USER_callRecipient(recipient: string, isVideo = false): Promise<void> {
  if (!window.getCallMediaPermissions()) {
    ToastUtils.pushVideoCallPermissionNeeded();
    return;
  }
  if (!zeltoAccount()) {
    pushSignInNeeded();
    return;
  }
  const call = calls.start(recipient, isVideo);
  if (!call) {
    log.warn('[dudizuz calls] already in a call');
    return;
  }
  if (isVideo) void call.media?.openFirstCamera();
  try {
    const convo = ConvoHub.use().getOrThrow(recipient);
    await raise(convo, NetworkTime.now());
    await markMissedCallsRead(convo);
    await approve(recipient);
    await addStartedCall(recipient, isVideo);
  } catch (error) {
    // Go on with the call, because it is possible even if the disk is full.
    log.error('[dudizuz calls] could not record an outgoing call', error);
  }
}

async function USER_acceptIncomingCallRequest(caller: string): Promise<void> {
  const call = findRinging(caller);
  if (!call) {
    log.info('[dudizuz calls] no ringing call from this person to accept');
    return;
  }
  tell('callChanged', { change: 'answerCall', pubkey: caller });
  calls.accept(call);
  tell('conversationToOpen', { conversationId: caller });
  try {
    await addAnsweredCall(call);
    await approve(caller);
  } catch (error) {
    log.error('[dudizuz calls] could not record an answered call', error);
  }
}

/**
 * Declines a ringing call. With `isUnanswered`, the user has not reacted: the call is recorded as missed, and
 * our other devices go on ringing, so that they record it as well.
 */
async function USER_rejectIncomingCallRequest(
  caller: string,
  { isUnanswered = false } = {},
): Promise<void> {
  const call = findRinging(caller);
  if (call && isUnanswered) calls.end(call, 'unanswered');
  else if (call) calls.decline(call);
  else if (!calls.current) tell('callChanged', { change: 'endCall' });
}

async function USER_hangup(peer: string): Promise<void> {
  const call = calls.current;
  if (!call) {
    log.warn('[dudizuz calls] hangup without a call');
    tell('callChanged', { change: 'endCall' });
    return;
  }
  log.info(`[dudizuz calls] hanging up ${ed25519Str(peer)}`);
  calls.end(call, 'hungUpHere');
}

function findRinging(caller: string): Call | undefined {
  const call = calls.current;
  return call?.peer === caller && call.state === 'ringing' ? call : undefined;
}

async function approve(convoId: string): Promise<void> {
  await handleAcceptConversationRequestWithoutConfirm({
    convoId,
    approvalMessageTimestamp: NetworkTime.now() - APPROVAL_LEAD_MS,
  });
}
