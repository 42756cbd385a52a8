/*
 * Draws one line for each sender of an emoji, with our own line first and a button on it to take
 * the reaction back. The list is normalised before drawing, so our line can be recognised by
 * comparing with our account id. Removal goes through sendMessageReaction, and the parent is told
 * when no sender is left.
 */
import { UserUtils } from '../../../identity/user';
import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import { sendMessageReaction } from '../../../messaging/reactions/send_reaction';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { ContactName } from '../../common/ContactName';
import styles from './react_list.module.css';

interface ReactionSendersProps {
  messageId: string;
  currentReact: string;
  senders: string[];
  /** Called when we have removed the last reaction with this emoji. */
  onLastTakenBack: () => void;
}

/** Lists the people who chose an emoji. A button removes our own reaction. */
export function ReactionSenders({
  messageId,
  currentReact,
  senders,
  onLastTakenBack,
}: ReactionSendersProps) {
  const me = UserUtils.getOurPubKeyStrFromCache();
  const takeBack = async () => {
    const isSent = await sendMessageReaction(messageId, currentReact);
    // The senders are those of the render in which the button was pressed, so our own entry is
    // still counted. A length of 1 thus means that nobody else is listed.
    if (isSent && senders.length <= 1) onLastTakenBack();
  };
  return handleSenders(senders, me).map(sender => (
    <div key={sender} className={styles.sender}>
      <Avatar pubkey={sender} size={AvatarSize.XS} />
      <span className={styles.name}>
        {sender === me ? (
          tr('you')
        ) : (
          <ContactName
            pubkey={sender}
            contactNameContext="react-list-modal"
            extraNameStyle={{ fontWeight: 400 }}
          />
        )}
      </span>
      {sender === me && (
        <VessaLucideIconButton
          unicode={LUCIDE_ICONS_UNICODE.X}
          iconSize="medium"
          ariaLabel={tr('remove')}
          onClick={() => void takeBack()}
        />
      )}
    </div>
  ));
}

/** Puts us first, and replaces our id in a community by our account id. */
function handleSenders(senders: string[], me: string): string[] {
  // In a community our entry may be a blinded id, which would not equal me. With senders a, ours,
  // c the result is me, a, c. If we have not reacted, the list is returned unchanged and no line
  // gets a remove button.
  const ours = senders.find(isUsAnyTolvanFromCache);
  return ours ? [me, ...senders.filter(sender => sender !== ours)] : senders;
}
