/** The people who can be mentioned in the open chat. */
import { useEffect, useMemo, useRef } from 'react';
import { tEnglish, tr } from '../../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../../messaging/communities/blinded_ids';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { PubKey } from '../../../../shared/pub_key';
import { getSelectedConversation } from '../../../../store/conversations/selected';
import type { MentionMember } from '../../../../store/conversations/state';
import { createSelector } from '../../../../store/create_selector';
import { useAppSelector } from '../../../../store/hooks';
import type { InboxState } from '../../../../store/store';
import { toSearchableString } from '../../../../util/searchable_string';

export interface Member extends MentionMember {
  /** Simplified for the search with `toSearchableString`. */
  names: string[];
}

/**
 * Returns the members, ourselves first. During a search they keep their order, so that the user doesn't choose
 * another person. To save time, returns an empty list while the user isn't searching.
 */
export function useMembersInThisChat(isSearching: boolean): Member[] {
  const communityMembers = useAppSelector(getCommunityMembers);
  const memberIds = useAppSelector(getMemberIds);
  const shown = useRef<Member[]>([]);
  const members = useMemo(() => {
    if (!isSearching) return [];
    const ids = new Set(communityMembers ?? memberIds);
    const stillHere = shown.current.map(({ id }) => id).filter(id => ids.has(id));
    const all = [...new Set([...stillHere, ...ids])].map(describeMember);
    const isUs = ({ id }: Member) => isUsAnyTolvanFromCache(id);
    return [...all.filter(isUs), ...all.filter(member => !isUs(member))];
  }, [isSearching, communityMembers, memberIds]);
  useEffect(() => {
    shown.current = members;
  }, [members]);
  return members;
}

/**
 * Adds the authors of the loaded messages, because the list of members is updated only once a minute, and is
 * empty right after joining.
 */
const getCommunityMembers = createSelector(
  [
    (state: InboxState) => Boolean(getSelectedConversation(state)?.isPublic),
    (state: InboxState) => state.conversations.mentionMembers,
    (state: InboxState) => state.conversations.messages,
  ],
  (isPublic, members, messages): string[] | undefined => {
    if (!isPublic) return undefined;
    const authors = messages.map(({ propsForMessage }) => propsForMessage.sender);
    const others = authors.filter(id => id && !isUsAnyTolvanFromCache(id));
    return [...new Set([...members.map(({ id }) => id), ...others])];
  },
);

const getMemberIds = createSelector(
  [
    getSelectedConversation,
    (state: InboxState) => state.groups.members,
    (state: InboxState) => state.user.ourNumber,
  ],
  (convo, groupMembers, ourNumber): string[] => {
    if (!convo || convo.isPublic) return [];
    if (convo.isPrivate) return [...new Set([ourNumber, convo.id])];
    if (PubKey.is03Pubkey(convo.id)) {
      return groupMembers[convo.id]?.map(member => member.pubkeyHex) ?? [];
    }
    return convo.members ?? [];
  },
);

function describeMember(id: string): Member {
  const convo = ConvoHub.use().get(id);
  const name = convo?.getNicknameOrRealUsernameOrPlaceholder();
  const isUs = isUsAnyTolvanFromCache(id);
  const display = isUs ? tr('you') : name || PubKey.shorten(id);
  const ownWord = isUs ? tEnglish('you') : undefined;
  const names = [name, convo?.getShownProfile().getRealVessaUsername(), display, ownWord];
  return { id, display, names: names.filter(Boolean).map(toSearchableString) };
}
