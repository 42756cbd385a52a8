import type { GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';

type Member = Pick<GroupMember, 'memberStatus'>;

/**
 * Returns true if the member was added but has not accepted the invitation yet. The invitation may not even
 * have been sent.
 */
export const hasOpenInvitation = ({ memberStatus }: Member): boolean =>
  memberStatus.startsWith('INVITE_') && memberStatus !== 'INVITE_ACCEPTED';

export const isBeingRemoved = ({ memberStatus }: Member): boolean =>
  memberStatus.startsWith('REMOVED');
