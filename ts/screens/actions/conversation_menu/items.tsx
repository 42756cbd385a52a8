/** Entries for the menu of the conversation around them. */
import { useIsPinned } from '../../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { MailWithUnreadIcon } from '../../../ui/icons/MailWithUnreadIcon';
import { useConvoIdFromContext } from '../../common/contexts';
import { ActionMenuItem } from '../ActionMenuItem';
import { useShowCopyAccountIdCb } from '../account_id';
import { useShowBlockUnblock } from '../block';
import {
  useShowCopyCommunityUrlCb,
  useShowInviteContactToCommunity,
} from '../communities/invitations';
import { useBanUserCb, useUnbanUserCb } from '../communities/moderation';
import { useChangeNickname } from '../nickname';
import { useHideNoteToSelfCb, useShowNoteToSelfCb } from '../note_to_self';
import { useTogglePinConversationHandler } from '../pin';
import { useMarkAllReadCb, useMarkUnreadCb } from '../read_state';
import { useAcceptMessageRequest, useDeclineMessageRequest } from '../requests';
import { useShowUserDetailsCbFromConversation } from '../user_details';

const { COPY, EYE, EYE_OFF, INFO, MAIL_OPEN, PIN, PIN_OFF, TRASH2 } = LUCIDE_ICONS_UNICODE;
const { USER_ROUND_CHECK, USER_ROUND_PEN, USER_ROUND_PLUS, USER_ROUND_X } = LUCIDE_ICONS_UNICODE;

/**
 * Label and icon follow the pin state, but the handler gets only the id, as it toggles. The test
 * id is the same in both states, so a test has to look at the label to tell them apart.
 */
export function PinConversationMenuItem() {
  const conversationId = useConvoIdFromContext();
  const isPinned = useIsPinned(conversationId);
  return (
    <ActionMenuItem
      label={isPinned ? 'pinUnpin' : 'pin'}
      iconType={isPinned ? PIN_OFF : PIN}
      dataTestId="pin-conversation-menu-item"
      action={useTogglePinConversationHandler(conversationId)}
    />
  );
}

/**
 * Hands the result of the hook on as it is; whether accepting is possible for this conversation is
 * decided in the hook, not here.
 */
export function AcceptMsgRequestMenuItem() {
  const accept = useAcceptMessageRequest(useConvoIdFromContext());
  return (
    <ActionMenuItem
      label="accept"
      iconType={USER_ROUND_CHECK}
      dataTestId="accept-menu-item"
      action={accept}
    />
  );
}

/**
 * Takes the id as a prop instead of reading the context, so it also works where no provider
 * surrounds it.
 */
export function CopyCommunityUrlMenuItem({ convoId }: { convoId: string }) {
  const copy = useShowCopyCommunityUrlCb(convoId);
  return <ActionMenuItem label="communityUrlCopy" iconType={COPY} action={copy} />;
}

/** Of a conversation, or of who has written a message. */
export function CopyAccountIdMenuItem(props: { pubkey: string; messageId?: string }) {
  // For a conversation there is no `messageId`, and the hook gets undefined. With a message,
  // `pubkey` has to be the account that wrote it, because it is passed as the `sender`.
  const copy = useShowCopyAccountIdCb({ sender: props.pubkey, messageId: props.messageId });
  return <ActionMenuItem label="accountIDCopy" iconType={COPY} action={copy} />;
}

export function MarkAllReadMenuItem() {
  const markRead = useMarkAllReadCb(useConvoIdFromContext());
  return <ActionMenuItem label="messageMarkRead" iconType={MAIL_OPEN} action={markRead} />;
}

export function MarkConversationUnreadMenuItem() {
  const markUnread = useMarkUnreadCb(useConvoIdFromContext());
  // A ready element instead of a glyph, the same one that `ACTIONS` has for `markUnread`. Change
  // both together to keep the entries alike.
  const icon = <MailWithUnreadIcon iconSize="medium" style={{ display: 'flex' }} />;
  return <ActionMenuItem label="messageMarkUnread" iconType={icon} action={markUnread} />;
}

export function ChangeNicknameMenuItem() {
  const change = useChangeNickname(useConvoIdFromContext());
  return <ActionMenuItem label="nicknameSet" iconType={USER_ROUND_PEN} action={change} />;
}

export function ShowUserProfileMenuItem() {
  const show = useShowUserDetailsCbFromConversation(useConvoIdFromContext(), true);
  return <ActionMenuItem label="contactUserDetails" iconType={INFO} action={show} />;
}

/**
 * Counterpart of `ShowNoteToSelfMenuItem`. Neither entry looks at the other or at the kind of
 * conversation; both leave that to their hooks.
 */
export function HideNoteToSelfMenuItem() {
  const hide = useHideNoteToSelfCb({ conversationId: useConvoIdFromContext() });
  return <ActionMenuItem label="noteToSelfHide" iconType={EYE_OFF} action={hide} />;
}

export function ShowNoteToSelfMenuItem() {
  const show = useShowNoteToSelfCb({ conversationId: useConvoIdFromContext() });
  return <ActionMenuItem label="showNoteToSelf" iconType={EYE} action={show} />;
}

/**
 * For communities only, despite the general name. Groups have a different hook for invitations,
 * with the same label.
 */
export function InviteContactMenuItem() {
  const invite = useShowInviteContactToCommunity(useConvoIdFromContext());
  return <ActionMenuItem label="membersInvite" iconType={USER_ROUND_PLUS} action={invite} />;
}

/**
 * One entry for both directions: label, icon and callback come from a single offer, so they can't
 * contradict each other.
 */
export function BlockMenuItem() {
  const offer = useShowBlockUnblock(useConvoIdFromContext());
  // The hook returns nothing if neither blocking nor unblocking is possible, and taking the offer
  // apart would then throw.
  if (!offer) return null;
  const { token, icon, cb } = offer;
  // Red only for the token `block`; the entry that unblocks is drawn like an ordinary one.
  return (
    <ActionMenuItem label={token} iconType={icon} isDangerAction={token === 'block'} action={cb} />
  );
}

/**
 * The label says `delete`, but the click declines a message request. Don't confuse it with the
 * entries that delete an existing chat.
 */
export function DeclineMsgRequestMenuItem() {
  const conversationId = useConvoIdFromContext();
  return (
    <ActionMenuItem
      label="delete"
      iconType={TRASH2}
      isDangerAction
      dataTestId="delete-menu-item"
      action={useDeclineMessageRequest({ conversationId, alsoBlock: false })}
    />
  );
}

/**
 * Looks like the entry that blocks a contact, with the same icon and the red colour, but belongs
 * to message requests and has its own test id.
 */
export function DeclineAndBlockMsgRequestMenuItem() {
  const conversationId = useConvoIdFromContext();
  return (
    <ActionMenuItem
      label="block"
      iconType={USER_ROUND_X}
      isDangerAction
      dataTestId="block-menu-item"
      action={useDeclineMessageRequest({ conversationId, alsoBlock: true })}
    />
  );
}

export function BanMenuItem() {
  const ban = useBanUserCb(useConvoIdFromContext());
  return <ActionMenuItem label="banUser" iconType={USER_ROUND_X} isDangerAction action={ban} />;
}

/**
 * Red like `BanMenuItem`, unlike unblocking in `BlockMenuItem`, which loses the colour. Only the
 * icon and the label set it apart from the ban.
 */
export function UnbanMenuItem() {
  const unban = useUnbanUserCb(useConvoIdFromContext());
  return (
    <ActionMenuItem
      label="banUnbanUser"
      iconType={USER_ROUND_CHECK}
      isDangerAction
      action={unban}
    />
  );
}
