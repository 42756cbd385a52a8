import { useSortedGroupMembers } from '../../../store/conversations/group_hooks';
import { useOurPkStr } from '../../../store/user/selectors';

/** The two who stand for a group without a picture: others before us. Somebody alone is always we. */
export function useFirstMembers(groupId: string): string[] {
  const members = useSortedGroupMembers(groupId);
  const us = useOurPkStr();
  if (members.length < 2) return [us];
  const others = members.filter(member => member !== us);
  return [...others, us].slice(0, 2);
}
