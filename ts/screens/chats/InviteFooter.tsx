/*
 * Ends the chat list with a button that runs inviteAFriend and a note about encryption. The action
 * comes from useOverlayChooseAction, so this component keeps no state and takes no props. The text
 * of the note stands in a bdi element, which isolates its direction from the lock icon beside it.
 */
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { useOverlayChooseAction } from '../actions/start_conversation';
import styles from './chats.module.css';

/** The button for inviting friends and the note about encryption, below the last chat. */
export function InviteFooter() {
  const { inviteAFriend } = useOverlayChooseAction();
  return (
    <>
      <button type="button" className={styles.invite} onClick={inviteAFriend}>
        <span className={styles.inviteIcon}>
          <ZeltoIcon icon="personAdd" />
        </span>
        <span>
          <b>Invite friends</b>
          Share your Zelto App link
        </span>
      </button>
      <p className={styles.note}>
        <ZeltoIcon icon="lock" size={13} />
        <bdi>Your personal messages are end-to-end encrypted</bdi>
      </p>
    </>
  );
}
