/*
 * Shows an invitation to a community as a button with the name of the community and the origin of
 * its address. The address is reduced to its origin for display, while a click passes the full one
 * on to the dialog for joining. An invitation whose address cannot be parsed is logged and not
 * drawn.
 */
import { tr } from '../../../../localization/locale_tools';
import { useMessageDirection } from '../../../../store/messages/hooks';
import { useMessageCommunityInvitation } from '../../../../store/messages/notice_hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { log } from '../../../../util/logger';
import { acceptOpenGroupInvitation } from '../../../actions/communities/invitations';
import styles from './notices.module.css';

/** An invitation to a community. A click offers to join it. */
export function CommunityInvitation({ messageId }: { messageId: string }) {
  const isOurs = useMessageDirection(messageId) === 'outgoing';
  const invitation = useMessageCommunityInvitation(messageId);
  // A missing invitation and an unreadable address both give a falsy origin, so the one test below
  // covers the two cases.
  const origin = invitation && getOrigin(invitation.fullUrl);
  if (!origin) return null;
  return (
    <button
      type="button"
      className={isOurs ? styles.ourInvitation : styles.theirInvitation}
      onClick={() => acceptOpenGroupInvitation(invitation.fullUrl, invitation.serverName)}
    >
      <span className={styles.invitationIcon}>
        <LucideIcon
          unicode={isOurs ? LUCIDE_ICONS_UNICODE.GLOBE : LUCIDE_ICONS_UNICODE.PLUS}
          iconSize="large"
        />
      </span>
      <span className={styles.invitationTexts}>
        <b dir="auto">{invitation.serverName}</b>
        <span>{tr('communityInvitation')}</span>
        <small dir="ltr">{origin}</small>
      </span>
    </button>
  );
}

/**
 * Keeps the scheme, the host and a port that is not the default one, and drops the path and the
 * query. The test with `canParse` comes first because `new URL` throws on malformed input, which
 * would break the rendering of the message.
 */
function getOrigin(url: string): string {
  if (URL.canParse(url)) return new URL(url).origin;
  log.warn('failed to get hostname from open groupv2 invitation', url);
  return '';
}
