import { useSortedGroupMembers } from '../../../store/conversations/group_hooks';
import { useOurPkStr } from '../../../store/user/selectors';

/**
 * Returns the two members whose avatars stand for a group without a picture. Others come before us. Returns
 * only us if no other member is known.
 */
export function useFirstMembers(groupId: string): string[] {
  const members = useSortedGroupMembers(groupId);
  const us = useOurPkStr();
  if (members.length < 2) return [us];
  const others = members.filter(member => member !== us);
  return [...others, us].slice(0, 2);
}
