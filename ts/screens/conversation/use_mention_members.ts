/*
 * Reads the ids from the database when a public conversation is selected and again at a fixed
 * interval, and puts them with their names into the store. When the selection changes, the effect
 * stops the old timer and starts over. Without a public conversation it does nothing.
 */
import { useEffect } from 'react';
import { Data } from '../../data/data';
import { tr } from '../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../messaging/communities/blinded_ids';
import { lookForContacts } from '../../messaging/communities/find_contacts';
import { ConvoHub } from '../../messaging/conversations/registry';
import {
  useSelectedConversationKey,
  useSelectedIsPublic,
} from '../../store/conversations/selected';
import { updateMentionsMembers } from '../../store/conversations/slice';
import { useAppDispatch } from '../../store/hooks';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

/** Updates the list of people who can be mentioned in the selected community: those who wrote recently. */
export function useMentionMembers(): void {
  const dispatch = useAppDispatch();
  const conversationKey = useSelectedConversationKey();
  const isPublic = useSelectedIsPublic();
  useEffect(() => {
    if (!conversationKey || !isPublic) return undefined;
    let isOpen = true;
    const refresh = async () => {
      const ids = await Data.getPubkeysInPublicConversation(conversationKey);
      lookForContacts(conversationKey, ids);
      // The query may end after the user has left the conversation. Without this check, its people
      // would replace those of the next one.
      if (isOpen) dispatch(updateMentionsMembers(ids.map(describe)));
    };
    // A failure is only logged, so the old list stays and the timer tries again.
    const tryToRefresh = () =>
      void refresh().catch(error =>
        log.warn('updating the people who can be mentioned failed:', error),
      );
    tryToRefresh();
    const timer = setInterval(tryToRefresh, DURATION.MINUTES);
    return () => {
      isOpen = false;
      clearInterval(timer);
    };
  }, [conversationKey, isPublic, dispatch]);
}

const describe = (id: string) => ({
  id,
  display: isUsAnyTolvanFromCache(id)
    ? tr('you')
    : ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id),
});
