import { PubKey } from '../../../shared/pub_key';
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
import { useAppSelector } from '../../../store/hooks';
import type { LocalizerProps } from '../../../ui/text/Localizer';
import { TextNotification } from './TextNotification';

/** What an empty conversation says. Requests and invitations speak for themselves. */
export function NoMessageInConversation() {
  const isRequest = useIsIncomingRequest(useSelectedConversationKey());
  const hasMessages = useSelectedHasMessages();
  const details = useDetails();
  if (hasMessages || isRequest || !details) return null;
  return <TextNotification details={details} />;
}

/** Nothing where a greeting is in place. */
function useDetails(): LocalizerProps | undefined {
  const id = useSelectedConversationKey();
  const name = useSelectedNicknameOrProfileNameOrShortenedPubkey();
  const isNoteToSelf = useSelectedIsNoteToSelf();
  const refusesRequests = useSelectedHasDisabledBlindedMsgRequests();
  const isPrivate = useSelectedIsPrivate();
  const isPublic = useSelectedIsPublic();
  const canWrite = useAppSelector(getSelectedCanWrite);
  const group = useAppSelector(state =>
    PubKey.is03Pubkey(id) ? state.userGroups.userGroups[id] : undefined,
  );
  if (isNoteToSelf) return { token: 'noteToSelfEmpty' };
  if (refusesRequests) return { token: 'messageRequestsTurnedOff', name };
  if (isPrivate) return undefined;
  if (isPublic) return { token: 'conversationsEmpty', conversation_name: name };
  if (group?.destroyed) return { token: 'groupDeletedMemberDescription', group_name: name };
  if (group?.kicked) return { token: 'groupRemovedYou', group_name: name };
  return canWrite ? undefined : { token: 'conversationsEmpty', conversation_name: name };
}
