/*
 * Supplies the callbacks that mark a conversation as read or unread, or null where that makes no
 * sense. Both hooks share one test of what counts as unread, so for the same conversation at most
 * one of them gives a callback.
 */
import { markAllAsRead } from '../../messaging/conversations/read_state';
import { ConvoHub } from '../../messaging/conversations/registry';
import { PubKey } from '../../shared/pub_key';
import {
  useHasUnread,
  useIsForcedUnreadWithoutUnreadMsg,
  useIsIncomingRequest,
  useIsPrivate,
  useIsPrivateAndFriend,
} from '../../store/conversations/hooks';
import { runAction } from './run_action';

type Id = string | undefined;

export function useMarkAllReadCb(conversationId: Id): (() => void) | null {
  const isUnread = useIsUnread(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  if (!conversationId || !isUnread || isRequest || PubKey.isBlinded(conversationId)) return null;
  return () => void runAction(() => markAllReadByConvoId(conversationId));
}

export function useMarkUnreadCb(conversationId: Id): (() => void) | null {
  const isUnread = useIsUnread(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  // Groups skip the friend test, so only a private chat with somebody who isn't a friend is
  // refused here.
  if (!conversationId || isUnread || isRequest || (isPrivate && !isFriend)) return null;
  return () => void runAction(() => ConvoHub.use().get(conversationId)?.markAsUnread(true));
}

async function markAllReadByConvoId(conversationId: string): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  if (convo) await markAllAsRead(convo);
}

/**
 * Both hooks run before the "or", since a short circuit would change the number of hook calls
 * between renders.
 */
function useIsUnread(conversationId: Id): boolean {
  const hasUnread = useHasUnread(conversationId);
  const isMarked = useIsForcedUnreadWithoutUnreadMsg(conversationId);
  return hasUnread || isMarked;
}
