/*
 * Draws the space for an avatar beside a message, and fills it only if the author is known and the
 * message is the last of its series. A click on the avatar opens the user details.
 */
import {
  useLastMessageOfSeries,
  useMessageAuthor,
  useMessageSenderIsAdmin,
} from '../../../../store/messages/hooks';
import { useShowUserDetailsCbFromMessage } from '../../../actions/user_details';
import { Avatar } from '../../../common/avatar/Avatar';
import { AvatarSize } from '../../../common/avatar/avatar_size';
import styles from './content.module.css';

/** The author's avatar beside the last message of a series. Beside the others it leaves an empty space. */
export function MessageAvatar({ messageId }: { messageId: string }) {
  const author = useMessageAuthor(messageId);
  // In a series of three messages, the first two get the empty element and the third gets the
  // avatar.
  const isLast = useLastMessageOfSeries(messageId);
  const isAdmin = useMessageSenderIsAdmin(messageId);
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
