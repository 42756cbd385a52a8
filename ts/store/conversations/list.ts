/** Selectors over all conversations: the chat list, message requests and unread counts. */
import { tr } from '../../localization/locale_tools';
import { BlockedNumberController } from '../../messaging/conversations/blocked_contacts';
import { hasValidIncomingRequestValues } from '../../messaging/conversations/message_requests';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import { isInvitePending } from '../groups/user_groups';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import type { ConversationLookup, ReduxConversationType } from './lookup';

const collator = new Intl.Collator();
/**
 * Options for selectors of lists: they return the old array if its entries haven't changed, so that
 * components aren't drawn again.
 */
const KEEP_EQUAL_LIST = {
  memoizeOptions: {
    resultEqualityCheck: (one: unknown, other: unknown) => areSameLists(one, other),
  },
};

export const getConversations = (state: InboxState) => state.conversations;
export const getConversationLookup = (state: InboxState) => state.conversations.conversationLookup;
export const getConversationsCount = (state: InboxState) => getConversationLookup(state).size;

export const getGroupConversationsCount = countWhere(convo => !convo.isPrivate && !convo.isPublic);

/** Sorts pinned conversations first, then by latest activity, then by name. */
export function conversationComparator(
  left: ReduxConversationType,
  right: ReduxConversationType,
): number {
  return (
    (right.priority ?? 0) - (left.priority ?? 0) ||
    (right.activeAt ?? 0) - (left.activeAt ?? 0) ||
    collator.compare(getConversationTitle(left), getConversationTitle(right))
  );
}

/**
 * The last sorted list. The next sorting starts from it, which is fast, since few conversations change at
 * once.
 */
let lastSorted: ReduxConversationType[] = [];

/**
 * Returns the sorted conversations. Leaves out those that were never active, except for communities and Note
 * to Self: the user may pin or show it before writing the first note.
 */
export const getSortedConversations = createSelector([getConversationLookup], lookup => {
  lastSorted = lastSorted.flatMap(convo => lookup.get(convo.id) ?? []);
  if (lastSorted.length < lookup.size) lastSorted = [...lookup.values()];
  lastSorted.sort(conversationComparator);
  // Read the block list itself, since it may be newer than the conversations in the store.
  const blocked = new Set(BlockedNumberController.getBlockedNumbers());
  return lastSorted
    .filter(convo => convo.isPublic || convo.isMe || convo.activeAt)
    .map(convo => {
      const isBlocked = blocked.has(convo.id) || undefined;
      return convo.isBlocked === isBlocked ? convo : { ...convo, isBlocked };
    });
});

const getUserGroups = (state: InboxState) => state.userGroups.userGroups;

export const getLeftPaneConversationIds = createSelector(
  [getSortedConversations, getUserGroups],
  (conversations, groups) =>
    conversations
      .filter(convo => {
        if (convo.isBlocked) return false;
        if (!convo.isPrivate) return !isInvitePending(groups, convo.id);
        return (convo.isApproved || hasUnsentRequest(convo)) && (convo.priority ?? 0) >= 0;
      })
      .map(convo => convo.id),
  KEEP_EQUAL_LIST,
);

/**
 * Returns true if our first message to a member of a community is still waiting or has failed. The member is
 * accepted once it has left. Their messages are not in this chat, so it contains only ours.
 */
const hasUnsentRequest = ({ id, isApproved, lastMessage }: ReduxConversationType): boolean =>
  !isApproved && PubKey.isBlinded(id) && lastMessage !== undefined;

export const getLeftPaneConversationIdsCount = (state: InboxState) =>
  getLeftPaneConversationIds(state).length;

/** Returns the number of unread messages in the chat list, and the number of chats that have some. */
export const getUnreadInList = createSelector(
  [getLeftPaneConversationIds, getConversationLookup],
  (ids, lookup) => {
    const counts = ids.map(id => lookup.get(id)?.unreadCount ?? 0).filter(count => count > 0);
    return { messages: counts.reduce((sum, count) => sum + count, 0), chats: counts.length };
  },
);

/**
 * Returns the ids of the chats that each filter of the chat list shows. `unread` includes chats that the user
 * has marked as unread.
 */
export const getChatsByFilter = createSelector(
  [getLeftPaneConversationIds, getConversationLookup],
  (ids, lookup) => {
    const lists = { unread: [] as string[], groups: [] as string[], channels: [] as string[] };
    for (const id of ids) {
      const convo = lookup.get(id);
      if (convo?.unreadCount || convo?.isMarkedUnread) lists.unread.push(id);
      if (convo?.isPublic) lists.channels.push(id);
      else if (!convo?.isPrivate) lists.groups.push(id);
    }
    return lists;
  },
);

const getConversationRequests = createSelector(
  [getSortedConversations, getUserGroups],
  (conversations, groups) =>
    conversations.filter(convo =>
      hasValidIncomingRequestValues({ ...convo, invitePending: isInvitePending(groups, convo.id) }),
    ),
);

export const getConversationRequestsIds = createSelector(
  [getConversationRequests],
  requests => requests.map(convo => convo.id),
  KEEP_EQUAL_LIST,
);

export const getUnreadConversationRequests = createSelector(
  [getConversationRequests],
  requests => requests.filter(convo => convo.unreadCount || convo.isMarkedUnread),
  KEEP_EQUAL_LIST,
);

export const getGlobalUnreadMessageCount = createSelector(
  [getSortedConversations],
  conversations => {
    let count = 0;
    for (const convo of conversations) {
      const isUnknown = convo.isPrivate && (!convo.isApproved || (convo.priority ?? 0) < 0);
      if (convo.isBlocked || isUnknown || convo.currentNotificationSetting === 'disabled') continue;
      count += Math.max(convo.unreadCount ?? 0, 0);
    }
    return count;
  },
);

export const useGlobalUnreadMessageCount = () => useAppSelector(getGlobalUnreadMessageCount);

function countWhere(isCounted: (convo: ReduxConversationType) => boolean) {
  return createSelector([getConversationLookup], (lookup: ConversationLookup) => {
    let count = 0;
    for (const convo of lookup.values()) if (isCounted(convo)) count += 1;
    return count;
  });
}

function getConversationTitle({ displayNameInProfile, type, id }: ReduxConversationType): string {
  if (displayNameInProfile) return displayNameInProfile.toLowerCase();
  return (type === ConversationTypeEnum.PRIVATE ? id : tr('unknown')).toLowerCase();
}

function areSameLists(one: unknown, other: unknown): boolean {
  if (!Array.isArray(one) || !Array.isArray(other)) return one === other;
  return one.length === other.length && one.every((entry, index) => entry === other[index]);
}
