/*
 * Lays out a message as a row, with its bubble above its attachments. Incoming messages outside
 * private chats also get the author's name above the row and the avatar beside it. The exported
 * component reads the message once to choose the side and to decide whether the author is shown,
 * while the two helpers look up the author by message id.
 */
import { formatFullDate } from '../../../../localization/formats/generics';
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import {
  useLastMessageOfSeries,
  useMessageAuthor,
  useMessagePropsByMessageId,
  useMessageSenderIsAdmin,
} from '../../../../store/messages/hooks';
import { useShowUserDetailsCbFromMessage } from '../../../actions/user_details';
import { Avatar } from '../../../common/avatar/Avatar';
import { AvatarSize } from '../../../common/avatar/avatar_size';
import { ContactName } from '../../../common/ContactName';
import { useIsDetailMessageView } from '../../../common/contexts';
import { useTimeZone } from '../../../common/hooks/use_clock';
import { MessageAttachment } from './attachments/MessageAttachment';
import { Bubble } from './Bubble';
import styles from './content.module.css';

/** The bubble and files of a message. In groups and communities it adds the author's name and avatar. */
export function MessageContentWithStatuses({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  const message = useMessagePropsByMessageId(messageId);
  // The result isn't used. The call ties this component to the time zone, on which the date in the
  // tooltip depends.
  useTimeZone();
  if (!message) return null;
  const { direction, conversationType, serverTimestamp, timestamp } = message.propsForMessage;
  // The detail view puts our own messages on the incoming side too. The next line therefore tests
  // `direction` again: an outgoing message in the detail view has `isIncoming` true but
  // `showsAuthor` false.
  const isIncoming = direction === 'incoming' || isDetailView;
  const showsAuthor = direction === 'incoming' && conversationType !== 'private' && !isDetailView;
  // A server time that is missing or 0 gives way to the message's own timestamp. If that is
  // missing too, the row has no tooltip.
  const time = serverTimestamp || timestamp;
  // The name stands outside the row, so the avatar is laid out beside the bubble and files only.
  // `MessageAvatar` is drawn for each message that shows its author, not just the last of a
  // series, because it also keeps the space free.
  return (
    <>
      {showsAuthor && message.firstMessageOfSeries && <MessageAuthorText messageId={messageId} />}
      <div
        className={isIncoming ? styles.incomingRow : styles.outgoingRow}
        title={time ? formatFullDate(new Date(time)) : undefined}
      >
        {showsAuthor && <MessageAvatar messageId={messageId} />}
        <div className={styles.main}>
          <Bubble messageId={messageId} />
          <MessageAttachment messageId={messageId} />
        </div>
      </div>
    </>
  );
}

/** The author's name above the first message of a series, in groups and communities. */
function MessageAuthorText({ messageId }: { messageId: string }) {
  const conversationId = useSelectedConversationKey();
  const author = useMessageAuthor(messageId);
  const showDetails = useShowUserDetailsCbFromMessage();
  // Without a known author there is no button at all, unlike the avatar below, which keeps its
  // element.
  if (!author) return null;
  return (
    <button
      type="button"
      tabIndex={-1}
      className={styles.author}
      onClick={() => void showDetails?.({ messageId })}
    >
      <ContactName
        pubkey={author}
        contactNameContext="message-author"
        conversationId={conversationId}
      />
    </button>
  );
}

/**
 * The author's avatar beside the last message of a series. Beside the other messages, its space stays empty.
 */
function MessageAvatar({ messageId }: { messageId: string }) {
  const author = useMessageAuthor(messageId);
  // Of three messages in a series, only the third gets the avatar.
  const isLast = useLastMessageOfSeries(messageId);
  const isAdmin = useMessageSenderIsAdmin(messageId);
  // Can be undefined, and a click on the avatar then does nothing.
  const showDetails = useShowUserDetailsCbFromMessage();
  return (
    <div className={styles.avatar}>
      {author && isLast && (
        <Avatar
          pubkey={author}
          size={AvatarSize.S}
          showCrown={isAdmin}
          onAvatarClick={() => void showDetails?.({ messageId })}
        />
      )}
    </div>
  );
}
