/**
 * Texts about message requests: what happens when we answer one, and that our own request has not been
 * answered yet.
 */
import { getContactCached } from '../../../messaging/config_sync/mirrors/cached_contacts';
import {
  useSelectedConversationKey,
  useSelectedIsGroupV2,
} from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import type { InboxState } from '../../../store/store';
import { TextNotification } from './TextNotification';

/**
 * Looks through the messages held in the conversations state and stops at the first one with the
 * given direction. An empty list gives false.
 */
const useHasMessages = (direction: 'incoming' | 'outgoing') =>
  useAppSelector((state: InboxState) =>
    state.conversations.messages.some(one => one.propsForMessage.direction === direction),
  );

export function ConversationOutgoingRequestExplanation() {
  const id = useSelectedConversationKey();
  const hasAnswered = useHasMessages('incoming');
  // Either sign of an answer is enough to hide the text: a message from the other side, or a
  // cached contact that has approved us.
  if (!id || hasAnswered || getContactCached(id)?.approvedMe) return null;
  return <TextNotification details={{ token: 'messageRequestPendingDescription' }} />;
}

export function ConversationIncomingRequestExplanation() {
  const isGroup = useSelectedIsGroupV2();
  const haveAnswered = useHasMessages('outgoing');
  // Tested before haveAnswered, so the text for a group invitation stays even if the state holds
  // outgoing messages.
  if (isGroup) {
    const token = 'messageRequestGroupInviteDescription';
    return <TextNotification details={{ token }} />;
  }
  if (haveAnswered) return null;
  return <TextNotification details={{ token: 'messageRequestsAcceptDescription' }} />;
}
