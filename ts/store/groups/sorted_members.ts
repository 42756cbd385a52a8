/** Sorts the members of a group for lists. Admins see members with failed or pending invitations first. */
import sortBy from 'lodash/sortBy.js';
import { useMemo } from 'react';
import type { GroupMemberStatus } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { useConversationsNicknameRealNameOrShortenPubkey } from '../conversations/hooks';
import { useAppSelector } from '../hooks';
import { useOurPkStr } from '../user/selectors';
import { selectLibAdminsPubkeys, selectMembersOfGroup } from './selectors';
import type { GroupMemberGetRedux } from './slice';

/**
 * Lower numbers come first. The three removed statuses share 50, so among them the name decides.
 */
const ORDER_FOR_ADMINS: Record<GroupMemberStatus, number> = {
  INVITE_FAILED: 0,
  INVITE_NOT_SENT: 10,
  INVITE_SENDING: 20,
  INVITE_SENT: 30,
  INVITE_UNKNOWN: 40,
  REMOVED_UNKNOWN: 50,
  REMOVED_MEMBER: 50,
  REMOVED_MEMBER_AND_MESSAGES: 50,
  PROMOTION_FAILED: 60,
  PROMOTION_NOT_SENT: 70,
  PROMOTION_SENDING: 80,
  PROMOTION_SENT: 90,
  PROMOTION_UNKNOWN: 100,
  PROMOTION_ACCEPTED: 110,
  INVITE_ACCEPTED: 120,
};

export function useStateOf03GroupMembers(groupId: string | undefined): GroupMemberGetRedux[] {
  const us = useOurPkStr();
  const members = useAppSelector(state => selectMembersOfGroup(state, groupId));
  // We count as an admin here if our own entry in the member list has `nominatedAdmin` set.
  const weAreAdmin = useAppSelector(state => selectLibAdminsPubkeys(state, groupId).includes(us));
  // The names are matched to the members by index, so they have to be requested in exactly this
  // order.
  const names = useConversationsNicknameRealNameOrShortenPubkey(
    members.map(({ pubkeyHex }) => pubkeyHex),
  );
  return useMemo(
    () => sortMembers(members, names, { us, weAreAdmin }),
    [members, names, us, weAreAdmin],
  );
}

/**
 * Sorts members by the status of their invitation, then by name. `names` has to be in the order of `members`.
 */
function sortMembers(
  members: GroupMemberGetRedux[],
  names: string[],
  { us, weAreAdmin }: { us: string; weAreAdmin: boolean },
): GroupMemberGetRedux[] {
  const rows = members.map((member, index) => ({ member, name: names[index].toLowerCase() }));
  const isUs = ({ member }: (typeof rows)[number]) => member.pubkeyHex === us;
  // The keys are compared in turn, and a later one matters only on a tie. If we aren't an admin,
  // our -1 puts us above everyone. If we are, our status counts: with PROMOTION_ACCEPTED (110) we
  // come after a failed invitation (0), but the second key puts us before other members with 110.
  return sortBy(rows, [
    row =>
      isUs(row) && !weAreAdmin ? -1 : getSortingOrderForStatus(row.member.memberStatus, weAreAdmin),
    row => (isUs(row) ? 0 : 1),
    row => row.name,
  ]).map(({ member }) => member);
}

/**
 * Other members don't see the detailed order: for them, everyone with a promotion status (0) comes
 * before the rest (10), and names decide within both groups.
 */
function getSortingOrderForStatus(status: GroupMemberStatus, weAreAdmin: boolean): number {
  if (weAreAdmin) return ORDER_FOR_ADMINS[status];
  return status.startsWith('PROMOTION') ? 0 : 10;
}
