import { getTimerNotificationStr } from '../../../../messaging/disappearing/timer_texts';
import { useNewNamesOf } from '../../../../store/conversations/hooks';
import {
  useSelectedIsGroupOrCommunity,
  useSelectedIsPublic,
} from '../../../../store/conversations/selected';
import { useMessageAuthor } from '../../../../store/messages/hooks';
import { useExpirationTimerUpdateProps } from '../../../../store/messages/notice_hooks';
import { VessaIcon } from '../../../../ui/icons/VessaIcon';
import { Localizer } from '../../../../ui/text/Localizer';
import { FollowSettingsButton } from './FollowSettingsButton';
import styles from './notices.module.css';

/** The notice that somebody has changed the timer of disappearing messages. */
export function TimerNotification({ messageId }: { messageId: string }) {
  const author = useMessageAuthor(messageId);
  const change = useExpirationTimerUpdateProps(messageId);
  const isGroup = useSelectedIsGroupOrCommunity();
  const isPublic = useSelectedIsPublic();
  useNewNamesOf(author ? [author] : []);
  if (!author || !change) return null;
  const { timespanSeconds, expirationMode } = change;
  return (
    <div className={styles.timer}>
      {(!timespanSeconds || isPublic) && <VessaIcon iconType="timerFixed" iconSize="small" />}
      <div className={styles.subtle}>
        <Localizer
          {...getTimerNotificationStr({ author, expirationMode, isGroup, timespanSeconds })}
        />
      </div>
      <FollowSettingsButton messageId={messageId} />
    </div>
  );
}
