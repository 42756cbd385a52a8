import { log } from '../../util/logger';
import { sendMessageRequestResponse } from '../sending/send_request_response';
import { stillToCome } from '../still_to_come';
import { addOutgoingApprovalMessage } from './add_message';
import { ConvoHub } from './registry';

/** By answering as much as by saying so. Who had asked us first is told. */
export async function handleAcceptConversationRequestWithoutConfirm({
  convoId,
  approvalMessageTimestamp,
}: {
  convoId: string;
  approvalMessageTimestamp: number;
}): Promise<void> {
  const convo = ConvoHub.use().get(convoId);
  if (!convo || convo.isApproved() || !(convo.isPrivate() || convo.isClosedGroupV2())) {
    log.debug('Conversation is already approved or not private/03group');
    return;
  }
  if (convo.isClosedGroupV2()) stillToCome('accepting an invitation to a group');
  const hasAskedUs = convo.didApproveMe();
  await convo.setIsApproved(true, false);
  await convo.commit();
  if (!hasAskedUs) return;
  const notice = await addOutgoingApprovalMessage(convo, approvalMessageTimestamp);
  await sendMessageRequestResponse(convo, notice);
}
