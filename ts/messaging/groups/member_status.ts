import type { GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';

type Member = Pick<GroupMember, 'memberStatus'>;

/** Returns true if the member has not accepted the invitation yet, even if it could not be sent. */
export const hasOpenInvitation = ({ memberStatus }: Member): boolean =>
  memberStatus.startsWith('INVITE_') && memberStatus !== 'INVITE_ACCEPTED';

export const isBeingRemoved = ({ memberStatus }: Member): boolean =>
  memberStatus.startsWith('REMOVED');
