/*
 * Provides the wording of the notification settings, decides whether a conversation offers them,
 * and applies the chosen one. Texts are handled as translation tokens, picked by where they are
 * shown and by the setting. Applying a setting doesn't repeat the check whether it is offered, so
 * callers have to make that check first.
 */
import { ConvoHub } from '../../messaging/conversations/registry';
import {
  ConversationNotificationSetting,
  type ConversationNotificationSettingType,
} from '../../shared/conversation_records';
import { useIsKickedFromGroup } from '../../store/conversations/group_hooks';
import {
  useIsActive,
  useIsBlocked,
  useIsIncomingRequest,
  useIsMe,
  useIsPrivate,
  useIsPrivateAndFriend,
} from '../../store/conversations/hooks';
import { useLibGroupDestroyed } from '../../store/groups/user_groups';
import { runAction } from './run_action';

/**
 * Where the text is shown: on a choice ('action'), as the current setting ('state'), or in a heading
 * ('title').
 */
type NotificationWording = 'action' | 'state' | 'title';

/**
 * The same setting can need different words: 'disabled' gives 'notificationsMute' as a choice but
 * 'notificationsMuted' as the current state. `satisfies` makes the compiler reject a missing
 * combination, and `as const` keeps the exact token names as types.
 */
const TOKENS = {
  action: {
    all: 'notificationsAllMessages',
    disabled: 'notificationsMute',
    mentions_only: 'notificationsMentionsOnly',
  },
  state: {
    all: 'notificationsAllMessages',
    disabled: 'notificationsMuted',
    mentions_only: 'notificationsMentionsOnly',
  },
  title: {
    all: 'notificationsHeaderAllMessages',
    disabled: 'notificationsHeaderMute',
    mentions_only: 'notificationsHeaderMentionsOnly',
  },
} as const satisfies Record<
  NotificationWording,
  Record<ConversationNotificationSettingType, string>
>;

export const useLocalisedNotificationOptions = (context: NotificationWording) =>
  ConversationNotificationSetting.map(value => ({ value, token: TOKENS[context][value] }));

export function useLocalisedNotificationOf(
  value: ConversationNotificationSettingType,
  context: NotificationWording,
) {
  const token = TOKENS[context][value];
  // The types rule this out, so it only catches a value that got past them at run time.
  if (!token) {
    throw new Error('useLocalisedNotificationOf() called with an invalid notification type');
  }
  return token;
}

export function useShowNotificationFor(conversationId: string | undefined): boolean {
  const isMe = useIsMe(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  const isKicked = useIsKickedFromGroup(conversationId);
  const isDestroyed = useLibGroupDestroyed(conversationId);
  const isBlocked = useIsBlocked(conversationId);
  const isActive = useIsActive(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  // These returns come after all the hooks, so that each render calls the same hooks in the same
  // order.
  if (isMe || !conversationId || isRequest || isKicked || isDestroyed) return false;
  // A private chat must also be with a friend; a group passes once it is active and not blocked.
  return !isBlocked && isActive && (!isPrivate || isFriend);
}

export function useSetNotificationsFor(conversationId: string | undefined) {
  return (setting: ConversationNotificationSettingType): Promise<boolean> =>
    runAction(() =>
      ConvoHub.use()
        .get(conversationId ?? '')
        ?.setNotificationsFor(setting),
    );
}
