/*
 * Offers to copy the timer from a friend's timer message to our side of the chat. The component
 * compares the change in that message with our present settings and draws the button only if they
 * differ. A click first asks for confirmation, in words built from the same change, and the
 * setting is applied only after that.
 */
import { tr } from '../../../../localization/locale_tools';
import type { TokenRecord } from '../../../../localization/tokens';
import { setDisappearingMessagesByConvoId } from '../../../../messaging/disappearing/set_timer';
import type { MessageModelProps } from '../../../../shared/message_records';
import {
  useSelectedConversationDisappearingMode,
  useSelectedConversationKey,
  useSelectedExpireTimer,
  useSelectedIsPrivateFriend,
} from '../../../../store/conversations/selected';
import { useMessageAuthorIsUs } from '../../../../store/messages/hooks';
import { useExpirationTimerUpdateProps } from '../../../../store/messages/notice_hooks';
import { confirmFirst } from '../../../actions/confirm';
import styles from './notices.module.css';

type TimerChange = NonNullable<MessageModelProps['propsForTimerNotification']>;

/**
 * In a chat with a friend, each side sets the timer of its own disappearing messages. This button offers to
 * use the friend's timer for our messages too.
 */
export function FollowSettingsButton({ messageId }: { messageId: string }) {
  const conversationId = useSelectedConversationKey();
  const isFriend = useSelectedIsPrivateFriend();
  const isOurs = useMessageAuthorIsUs(messageId);
  const change = useExpirationTimerUpdateProps(messageId);
  // Comes from the live settings of the chat, so the button disappears once our timer equals the
  // friend's, also if we set it by other means.
  const isFollowed = useOurExpirationMatches(change);
  if (!conversationId || !change || !isFriend || isOurs || isFollowed) return null;
  const ask = () =>
    confirmFirst({
      title: { token: 'disappearingMessagesFollowSetting' },
      i18nMessage: describe(change),
      okText: { token: 'confirm' },
      conversationId,
      // Use the id from the time of the click on the button: another chat may be open now.
      onClickOk: () => setDisappearingMessagesByConvoId(conversationId, change),
    });
  return (
    <button type="button" className={styles.follow} onClick={ask}>
      {tr('disappearingMessagesFollowSetting')}
    </button>
  );
}

/**
 * Compares the friend's change with our own mode and timer. A conversation without a mode counts
 * as 'off'.
 */
function useOurExpirationMatches(change: TimerChange | undefined): boolean {
  const mode = useSelectedConversationDisappearingMode() ?? 'off';
  const timer = useSelectedExpireTimer();
  // A time of 0 or none means that the friend has turned the timer off. Our side then matches if
  // its mode is 'off', whatever number the timer holds.
  if (!change?.timespanSeconds) return mode === 'off';
  // Both parts must agree. If the friend has 'deleteAfterRead' with 3600 seconds and we have 3600
  // seconds in another mode, this is false and the button is offered.
  return change.expirationMode === mode && change.timespanSeconds === timer;
}

/**
 * Words the question of the dialog. Turning off has a text of its own, because there is no time or
 * type to fill in. Otherwise each mode other than 'deleteAfterRead' is described as counting from
 * sending.
 */
function describe({ timespanSeconds, timespanText, expirationMode }: TimerChange): TokenRecord {
  if (!timespanSeconds) return { token: 'disappearingMessagesFollowSettingOff' };
  const isRead = expirationMode === 'deleteAfterRead';
  return {
    token: 'disappearingMessagesFollowSettingOn',
    time: timespanText,
    disappearing_messages_type: tr(
      isRead ? 'disappearingMessagesTypeRead' : 'disappearingMessagesTypeSent',
    ),
  };
}
