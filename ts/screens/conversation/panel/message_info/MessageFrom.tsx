/*
 * Shows who sent a message: avatar, name and full ID. One callback from
 * useShowUserDetailsCbFromConversation serves both the avatar and the button with the name, so the
 * two open the same details or are both without an action.
 */
import { tr } from '../../../../localization/locale_tools';
import { PubKey } from '../../../../shared/pub_key';
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { useShowUserDetailsCbFromConversation } from '../../../actions/user_details';
import { Avatar } from '../../../common/avatar/Avatar';
import { AvatarSize } from '../../../common/avatar/avatar_size';
import { ContactName } from '../../../common/ContactName';
import styles from './message_info.module.css';

interface MessageFromProps {
  sender: string;
  /**
   * Adds the crown to the avatar.
   */
  isSenderAdmin: boolean;
}

export function MessageFrom({ sender, isSenderAdmin }: MessageFromProps) {
  // Passed on to ContactName together with the sender, because the name is shown in the context of
  // this conversation.
  const conversationId = useSelectedConversationKey();
  // The hook can return null, but the click props expect a function or undefined. Without a
  // callback, the name button is also disabled, so it can't be focused as if it did something.
  const showDetails = useShowUserDetailsCbFromConversation(sender) ?? undefined;
  return (
    <div className={styles.rows}>
      <div className={styles.label}>{tr('from')}</div>
      <div className={styles.from}>
        <Avatar
          pubkey={sender}
          size={AvatarSize.M}
          showCrown={isSenderAdmin}
          onAvatarClick={showDetails}
        />
        <button
          type="button"
          className={styles.sender}
          disabled={!showDetails}
          onClick={showDetails}
        >
          <ContactName
            pubkey={sender}
            conversationId={conversationId}
            contactNameContext="message-info-author"
            extraNameStyle={{ fontWeight: 700 }}
          />
          <span className={styles.id} data-blinded={PubKey.isBlinded(sender)}>
            {sender}
          </span>
        </button>
      </div>
    </div>
  );
}
