/*
 * Fills the timeline of a conversation that has no messages, either with a text or with greetings
 * to send. The hook below decides between the two: a token means a fixed text, and undefined means
 * greetings. Incoming requests are left out here.
 */
import { useIsIncomingRequest } from '../../../store/conversations/hooks';
import {
  getSelectedCanWrite,
  useSelectedConversationKey,
  useSelectedHasDisabledBlindedMsgRequests,
  useSelectedHasMessages,
  useSelectedIsNoteToSelf,
  useSelectedIsPrivate,
  useSelectedIsPublic,
  useSelectedNicknameOrProfileNameOrShortenedPubkey,
} from '../../../store/conversations/selected';
import { getUserGroup } from '../../../store/groups/user_groups';
import { useAppSelector } from '../../../store/hooks';
import type { LocalizerProps } from '../../../ui/text/Localizer';
import { EmptyThreadHello } from '../timeline/EmptyThreadHello';
import { TextNotification } from './TextNotification';

/** The text or the greetings in an empty conversation. Message requests have their own texts. */
export function NoMessageInConversation() {
  const convoId = useSelectedConversationKey();
  const isRequest = useIsIncomingRequest(convoId);
  const hasMessages = useSelectedHasMessages();
  const isPrivate = useSelectedIsPrivate();
  const details = useGetMessageDetailsForNoMessages();
  if (!convoId || hasMessages || isRequest) return null;
  if (details) return <TextNotification details={details} isFloating />;
  return <EmptyThreadHello convoId={convoId} isGroup={!isPrivate} />;
}

/** Returns the text for an empty conversation. Returns undefined if greetings are offered instead. */
function useGetMessageDetailsForNoMessages(): LocalizerProps | undefined {
  const id = useSelectedConversationKey();
  const name = useSelectedNicknameOrProfileNameOrShortenedPubkey();
  const isNoteToSelf = useSelectedIsNoteToSelf();
  const refusesRequests = useSelectedHasDisabledBlindedMsgRequests();
  const isPrivate = useSelectedIsPrivate();
  const isPublic = useSelectedIsPublic();
  const canWrite = useAppSelector(getSelectedCanWrite);
  const group = useAppSelector(state => getUserGroup(state, id));
  // The order of these tests matters, as the first match wins. This one and the next must come
  // before the test for private chats, which returns undefined and would hide their texts.
  if (isNoteToSelf) return { token: 'noteToSelfEmpty' };
  if (refusesRequests) return { token: 'messageRequestsTurnedOff', name };
  if (isPrivate) return undefined;
  if (isPublic) return { token: 'conversationsEmpty', conversation_name: name };
  // A group that is both destroyed and kicked shows the text about the deletion, because that is
  // tested first.
  if (group?.destroyed) return { token: 'groupDeletedMemberDescription', group_name: name };
  if (group?.kicked) return { token: 'groupRemovedYou', group_name: name };
  // What remains are groups that still exist for us. If we can write, greetings are offered;
  // otherwise the neutral text appears, since a greeting could not be sent.
  return canWrite ? undefined : { token: 'conversationsEmpty', conversation_name: name };
}
