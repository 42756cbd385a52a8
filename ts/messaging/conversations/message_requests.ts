/**
 * Decides which conversations are open message requests. These are functions, not methods, because the store
 * has only the values of a conversation, not its model.
 */
import { PubKey } from '../../shared/pub_key';

interface RequestValues {
  isMe?: boolean;
  isApproved?: boolean;
  didApproveMe?: boolean;
  isBlocked?: boolean;
  isPrivate?: boolean;
  activeAt?: number;
}

interface IncomingRequestValues extends RequestValues {
  id: string;
  invitePending?: boolean;
  priority?: number;
}

export function hasValidIncomingRequestValues(values: IncomingRequestValues): boolean {
  if (!isActiveSince(values.activeAt) || (values.priority ?? 0) < 0 || values.isBlocked) {
    return false;
  }
  if (PubKey.is03Pubkey(values.id) && values.invitePending) return true;
  return Boolean(values.isPrivate && !values.isMe && !values.isApproved && values.didApproveMe);
}

/** Returns true if the other side has not accepted us yet, even if we have never written to them. */
export function hasValidOutgoingRequestValues(values: RequestValues): boolean {
  return Boolean(
    values.isPrivate &&
      !values.isMe &&
      !values.isBlocked &&
      !values.didApproveMe &&
      isActiveSince(values.activeAt),
  );
}

function isActiveSince(activeAt: number | undefined): boolean {
  return Number.isFinite(activeAt) && (activeAt as number) > 0;
}
