import { ToastUtils } from '../../../shared/notices';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { useGroupAdmins, useWeAreAdmin } from '../../../store/conversations/group_hooks';
import { useStateOf03GroupMembers } from '../../../store/groups/sorted_members';
import { useContactsToInviteTo } from '../../../store/search/contacts_to_invite';
import { log } from '../../../util/logger';
import { MemberListItem } from '../../common/MemberListItem';
import { NoGroupMembers } from '../../common/search/nobody';
import { PeopleList } from '../PeopleList';

interface MemberListProps {
  convoId: GroupPubkeyType;
  selectedMembers: string[];
  onSelect: (member: string) => void;
  onUnselect: (member: string) => void;
}

/** Only admins choose among the others. */
export function MemberList({ convoId, selectedMembers, onSelect, onUnselect }: MemberListProps) {
  const weAreAdmin = useWeAreAdmin(convoId);
  const admins = useGroupAdmins(convoId);
  const members = useStateOf03GroupMembers(convoId);
  const isShown = useSearchFilter();
  if (members.length === 0) return <NoGroupMembers />;

  const select = (member: string) => {
    if (!weAreAdmin) log.warn('Only group admin can select!');
    else if (admins.includes(member)) {
      ToastUtils.pushCannotRemoveGroupAdmin();
      log.warn(`User ${member} cannot be selected as they are an admin.`);
    } else onSelect(member);
  };
  return (
    <PeopleList ids={members.map(({ pubkeyHex }) => pubkeyHex).filter(isShown)}>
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
    </PeopleList>
  );
}

/** While somebody is looked for, those who match are shown. */
function useSearchFilter(): (id: string) => boolean {
  const { isSearch, contactsToInvite } = useContactsToInviteTo('manage-group-members');
  const found = new Set(contactsToInvite);
  return id => !isSearch || found.has(id);
}
