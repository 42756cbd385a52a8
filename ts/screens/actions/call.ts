import { ConvoHub } from '../../messaging/conversations/registry';
import { stillToCome } from '../../messaging/still_to_come';
import { ToastUtils } from '../../shared/notices';
import { getState } from '../../store/page_store';

/** Calls somebody, or says why that is not possible now. */
export function callRecipient(conversationId: string, isVideo = false): void {
  const convo = ConvoHub.use().get(conversationId);
  // there is one call at a time, whoever has begun it
  if (getState()?.call.ongoingCallStatus) ToastUtils.pushUnableToCall();
  else if (!window.getCallMediaPermissions()) ToastUtils.pushVideoCallPermissionNeeded();
  else if (convo?.isPrivate() && !convo.isMe()) stillToCome(isVideo ? 'video calls' : 'calls');
}
