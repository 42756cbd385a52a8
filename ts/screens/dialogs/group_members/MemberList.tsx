/*
 * Shows the members of a group that match the search, and decides who can be selected. The search
 * term comes from the store, where the search field puts it under `SEARCH_TYPE`; the selection
 * belongs to the parent, which passes it in and receives the changes through `onSelect` and
 * `onUnselect`.
 */
import { ToastUtils } from '../../../shared/notices';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { useGroupAdmins, useWeAreAdmin } from '../../../store/conversations/group_hooks';
import { useConversationsNicknameRealNameOrShortenPubkey } from '../../../store/conversations/hooks';
import { useStateOf03GroupMembers } from '../../../store/groups/sorted_members';
import { useSearchTermForType } from '../../../store/search/results';
import { StyledContactListInModal } from '../../../ui/dialog/StyledContactListInModal';
import { log } from '../../../util/logger';
import { toSearchableString } from '../../../util/searchable_string';
import { MemberListItem } from '../../common/MemberListItem';
import { NoGroupMembers, NoResultsForSearch } from '../../common/search/nobody';

/**
 * The search field must use this same key, otherwise typing there would not filter this list.
 */
export const SEARCH_TYPE = 'manage-group-members';

interface MemberListProps {
  convoId: GroupPubkeyType;
  selectedMembers: string[];
  onSelect: (member: string) => void;
  onUnselect: (member: string) => void;
}

/** The members of a group that match the search. Admins can select members who aren't admins. */
export function MemberList({ convoId, selectedMembers, onSelect, onUnselect }: MemberListProps) {
  const weAreAdmin = useWeAreAdmin(convoId);
  const admins = useGroupAdmins(convoId);
  const members = useFilteredSortedListOfMembers(convoId);
  const searchTerm = useSearchTermForType(SEARCH_TYPE);
  // An empty list has two meanings: with a search term nobody matches, without one there are no
  // members to show.
  if (members.length === 0) {
    return searchTerm ? <NoResultsForSearch searchTerm={searchTerm} /> : <NoGroupMembers />;
  }

  // Repeats the rule by which `hideRadioButton` hides the button, so that `onSelect` is called
  // only by admins and only for members who aren't admins.
  const select = (member: string) => {
    if (!weAreAdmin) log.warn('Only group admin can select!');
    else if (admins.includes(member)) {
      ToastUtils.pushCannotRemoveGroupAdmin();
      log.warn(`User ${member} cannot be selected as they are an admin.`);
    } else onSelect(member);
  };
  return (
    <StyledContactListInModal ids={members}>
      {id => (
        <MemberListItem
          pubkey={id}
          isSelected={weAreAdmin && selectedMembers.includes(id)}
          onSelect={select}
          onUnselect={onUnselect}
          isAdmin={admins.includes(id)}
          hideRadioButton={!weAreAdmin || admins.includes(id)}
          disableBg
          displayGroupStatus
          groupPk={convoId}
          conversationId={convoId}
        />
      )}
    </StyledContactListInModal>
  );
}

/** Returns the members whose name or id contains the search term. */
function useFilteredSortedListOfMembers(convoId: string): string[] {
  // `names` is read by the index of `members`, so both must keep the same order until after the
  // filter.
  const members = useStateOf03GroupMembers(convoId).map(({ pubkeyHex }) => pubkeyHex);
  const names = useConversationsNicknameRealNameOrShortenPubkey(members);
  // Term and text go through the same conversion, so that they can be compared. An empty term is
  // contained in any text and keeps the whole list.
  const term = toSearchableString(useSearchTermForType(SEARCH_TYPE)?.trim());
  return members.filter((id, index) => toSearchableString(`${names[index]} ${id}`).includes(term));
}
