/*
 * Shows when a message was sent and received, who sent it and why it failed. The message comes
 * from the store by its ID, but the error text is passed in by the parent, which reads it from the
 * stored message. In development, a further component lists raw fields of the same message between
 * the two times.
 */
import {
  formatDateWithLocale,
  formatNumber,
  formatTimeDistanceToNow,
  formatTimeDurationMs,
} from '../../../../localization/formats/generics';
import { tr, tStripped } from '../../../../localization/locale_tools';
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { isDevProd } from '../../../../util/env_vars';
import { ErrorWithInfo, LabelWithInfo } from './LabelWithInfo';
import { MessageFrom } from './MessageFrom';
import styles from './message_info.module.css';

interface MessageInfoProps {
  messageId: string;
  /**
   * Undefined if the message has no error; the error row is then left out.
   */
  errors: string | undefined;
}

/**
 * Returns nothing when the message is no longer in the store. The sent time prefers the server's
 * timestamp and uses the local one if that is missing or 0. The received time is shown for
 * incoming messages only.
 */
export function MessageInfo({ messageId, errors }: MessageInfoProps) {
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  if (!message) return null;
  const { serverTimestamp, timestamp, receivedAt, direction, sender, isSenderAdmin } = message;
  return (
    <div className={styles.rows}>
      <LabelWithInfo label={tr('sent')} info={formatTime(serverTimestamp || timestamp)} />
      {isDevProd() && <DebugMessageInfo messageId={messageId} />}
      {direction === 'incoming' && (
        <LabelWithInfo label={tr('received')} info={formatTime(receivedAt)} />
      )}
      <MessageFrom sender={sender} isSenderAdmin={Boolean(isSenderAdmin)} />
      {errors && <ErrorWithInfo label={`${tr('theError')}:`} info={errors} />}
    </div>
  );
}

/**
 * A missing time becomes 0, because a Date made from undefined is invalid and could not be
 * formatted.
 */
const formatTime = (ms: number | undefined) =>
  formatDateWithLocale({ date: new Date(ms || 0), formatStr: 'HH:mm d LLL, yyyy' });

/**
 * Each row pairs a localization token with a value. Rows with a falsy value are dropped, so a
 * server ID or timestamp of 0 does not appear either. The remaining values are turned into strings
 * for LabelWithInfo.
 */
function DebugMessageInfo({ messageId }: { messageId: string }) {
  const conversationId = useSelectedConversationKey();
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  if (!message) return null;
  const { expirationDurationMs, expirationTimestamp, text } = message;
  // The expiration timestamp is divided by 1000 to turn milliseconds into whole seconds: 61500
  // becomes 61. Spreading the text counts code points and not UTF-16 units, so an emoji such as a
  // plain smiley counts as 1, although its length is 2.
  const rows = [
    ['conversationIdDev', conversationId],
    ['messageHashDev', message.messageHash],
    ['serverIdDev', message.serverId],
    ['timestampDev', message.timestamp],
    ['serverTimestampDev', message.serverTimestamp],
    ['expirationTypeDev', message.expirationType],
    [
      'expirationDurationDev',
      expirationDurationMs && formatTimeDurationMs(Math.floor(expirationDurationMs)),
    ],
    [
      'disappearsDev',
      expirationTimestamp && formatTimeDistanceToNow(Math.floor(expirationTimestamp / 1000)),
    ],
    ['codePointsDev', text && formatNumber([...text].length)],
  ] as const;
  return rows.map(
    ([label, info]) =>
      Boolean(info) && <LabelWithInfo key={label} label={tStripped(label)} info={String(info)} />,
  );
}
