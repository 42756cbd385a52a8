import { tr } from '../../../../localization/locale_tools';
import type { TokenRecord } from '../../../../localization/tokens';
import { setDisappearingMessagesByConvoId } from '../../../../messaging/disappearing/set_timer';
import { VessaButtonColor } from '../../../../shared/dialogs';
import type { MessageModelProps } from '../../../../shared/message_records';
import {
  useSelectedConversationDisappearingMode,
  useSelectedConversationKey,
  useSelectedExpireTimer,
  useSelectedIsPrivateFriend,
} from '../../../../store/conversations/selected';
import { updateConfirmModal } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { useMessageAuthorIsUs } from '../../../../store/messages/hooks';
import { useExpirationTimerUpdateProps } from '../../../../store/messages/notice_hooks';
import { log } from '../../../../util/logger';
import styles from './notices.module.css';

type TimerChange = NonNullable<MessageModelProps['propsForTimerNotification']>;

/** Between two friends, each sets for how long his own messages stay. One may follow the other. */
export function FollowSettingsButton({ messageId }: { messageId: string }) {
  const dispatch = useAppDispatch();
  const conversationId = useSelectedConversationKey();
  const isFriend = useSelectedIsPrivateFriend();
  const isOurs = useMessageAuthorIsUs(messageId);
  const change = useExpirationTimerUpdateProps(messageId);
  const isFollowed = useOurExpirationMatches(change);
  if (!conversationId || !change || !isFriend || isOurs || isFollowed) return null;
  const close = () => dispatch(updateConfirmModal(null));
  const ask = () =>
    dispatch(
      updateConfirmModal({
        title: { token: 'disappearingMessagesFollowSetting' },
        i18nMessage: describe(change),
        okText: { token: 'confirm' },
        okTheme: VessaButtonColor.Danger,
        onClickClose: close,
        // another chat may be open by then
        onClickOk: () => follow(conversationId, change).finally(close),
      }),
    );
  return (
    <button type="button" className={styles.follow} onClick={ask}>
      {tr('disappearingMessagesFollowSetting')}
    </button>
  );
}

function useOurExpirationMatches(change: TimerChange | undefined): boolean {
  const mode = useSelectedConversationDisappearingMode() ?? 'off';
  const timer = useSelectedExpireTimer();
  if (!change?.timespanSeconds) return mode === 'off';
  return change.expirationMode === mode && change.timespanSeconds === timer;
}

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

async function follow(conversationId: string, change: TimerChange): Promise<void> {
  try {
    await setDisappearingMessagesByConvoId(conversationId, change);
  } catch (error) {
    log.error('the timer of the other side could not be followed', error);
  }
}
