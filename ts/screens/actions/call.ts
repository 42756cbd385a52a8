/*
 * Starts a call after a chain of checks, in which the first one that fails picks the single notice
 * to show.
 */
import { CallManager } from '../../messaging/calls/call_manager';
import { ConvoHub } from '../../messaging/conversations/registry';
import { ToastUtils } from '../../shared/notices';
import { getCanCall } from '../../store/calls/selectors';
import { getState } from '../../store/page_store';

/** Calls somebody, or shows a notice that says why this isn't possible now. */
export function callRecipient(conversationId: string, isVideo = false): void {
  const convo = ConvoHub.use().get(conversationId);
  const state = getState();
  // Skipped while there is no state.
  if (state && !getCanCall(state)) ToastUtils.pushUnableToCall();
  else if (!window.getCallMediaPermissions()) ToastUtils.pushVideoCallPermissionNeeded();
  else if (convo?.isBlocked()) ToastUtils.pushUnblockToSend();
  else if (convo?.isPrivate() && !convo.isMe()) {
    // Groups, unknown ids and our own conversation don't get here, and they end without a notice.
    void CallManager.USER_callRecipient(conversationId, isVideo);
  }
}
