/** How long a message that we can't read is retained, and in which conversation a notice is shown for it. */
import { PellamService } from '../../../../protos';
import { PubKey } from '../../../shared/pub_key';
import { DURATION, TTL_DEFAULT } from '../../../util/constants';

const { DELETE_AFTER_SEND } = PellamService.Content.ExpirationType;

/** Returns when to delete an unreadable message, or null if it is retained as long as there is room. */
export function retainedExpiryMs({
  afterSendExpiresAtMs,
  serverTimestampMs,
  serverExpiryMs,
}: {
  afterSendExpiresAtMs: number | null;
  serverTimestampMs: number;
  serverExpiryMs: number | null;
}): number | null {
  if (afterSendExpiresAtMs !== null) return afterSendExpiresAtMs;
  // If the swarm deletes the message earlier than usual, the sender has chosen this expiry. Otherwise it is
  // only the network's limit.
  const isShortLived =
    serverExpiryMs !== null && serverExpiryMs - serverTimestampMs < TTL_DEFAULT.CONTENT_MESSAGE;
  return isShortLived ? serverExpiryMs : null;
}

export function afterSendExpiryFromContent(
  { expirationType, expirationTimer }: PellamService.Content,
  sentAtMs: number,
): number | null {
  return expirationType === DELETE_AFTER_SEND && expirationTimer
    ? sentAtMs + expirationTimer * DURATION.SECONDS
    : null;
}

export interface Placement {
  placement: 'incoming' | 'outgoing' | 'none';
  /** The id of the conversation that shows the notice. */
  threadId: string | null;
}

export function unknownTypePlacement({
  isGroupMessage,
  isFromUs,
  author,
  groupPk,
  syncTarget,
}: {
  isGroupMessage: boolean;
  isFromUs: boolean;
  author: string;
  groupPk: string;
  syncTarget: string | null | undefined;
}): Placement {
  if (isGroupMessage) return { placement: isFromUs ? 'outgoing' : 'incoming', threadId: groupPk };
  if (!isFromUs) return { placement: 'incoming', threadId: author };
  return PubKey.is05Pubkey(syncTarget ?? '')
    ? { placement: 'outgoing', threadId: syncTarget as string }
    : { placement: 'none', threadId: null };
}
