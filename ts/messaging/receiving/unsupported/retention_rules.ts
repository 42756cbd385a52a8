/** For how long a message is kept that we cannot read, and where something stands for it meanwhile. */
import { PellamService } from '../../../../protos';
import { PubKey } from '../../../shared/pub_key';
import { DURATION, TTL_DEFAULT } from '../../../util/constants';

const { DELETE_AFTER_SEND } = PellamService.Content.ExpirationType;

/** Null keeps it until there is no room left. */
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
  // whoever has it stored for the usual time did not mean it to end then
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
  /** the conversation */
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
