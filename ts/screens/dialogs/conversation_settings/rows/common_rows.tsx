/*
 * Supplies settings rows such as pinning and notifications. Each component gets its callback from
 * a hook and passes it to ActionRow, which draws nothing without one, so the conditions for a row
 * lie mostly in the hooks. ActionRow calls the callback without the click event.
 */
import { useIsPinned, useNotificationSetting } from '../../../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { useShowCopyAccountIdCb } from '../../../actions/account_id';
import {
  useShowAttachments,
  useShowConversationSettingsFor,
} from '../../../actions/conversation_settings';
import { useShowNoteToSelfCb } from '../../../actions/note_to_self';
import { useLocalisedNotificationOf, useShowNotificationFor } from '../../../actions/notifications';
import { useTogglePinConversationHandler } from '../../../actions/pin';
import { ActionRow, type OfConversation } from './ActionRow';

const { AT_SIGN, COPY, EYE, FILE, PIN, PIN_OFF, VOLUME_2, VOLUME_OFF } = LUCIDE_ICONS_UNICODE;

/**
 * Needs a key for each notification setting, as the row looks its icon up by the current one.
 */
const NOTIFICATION_ICONS = { all: VOLUME_2, disabled: VOLUME_OFF, mentions_only: AT_SIGN };

export function CopyAccountIdButton({ conversationId }: OfConversation) {
  // The hook runs while the props are built, thus on every render, even when the row ends up
  // hidden. This keeps the hook order stable.
  return (
    <ActionRow
      onClick={useShowCopyAccountIdCb({ sender: conversationId })}
      text={{ token: 'accountIDCopy' }}
      icon={COPY}
      dataTestId="copy-account-id-menu-option"
    />
  );
}

export function PinUnpinButton({ conversationId }: OfConversation) {
  // Label and icon tell what a click will do, not the present state: a pinned conversation shows
  // PIN_OFF and 'pinUnpinConversation'.
  const isPinned = useIsPinned(conversationId);
  return (
    <ActionRow
      onClick={useTogglePinConversationHandler(conversationId)}
      text={{ token: isPinned ? 'pinUnpinConversation' : 'pinConversation' }}
      icon={isPinned ? PIN_OFF : PIN}
      dataTestId="pin-conversation-menu-option"
    />
  );
}

export function NotificationPanelButton({ conversationId }: OfConversation) {
  const setting = useNotificationSetting(conversationId);
  // Asks for the 'state' wording, as the subtext tells what is set now. The page with the choices
  // asks for 'action'.
  const token = useLocalisedNotificationOf(setting, 'state');
  // The row needs both this and showPage. If either is missing, onClick is falsy and ActionRow
  // hides the row.
  const isOffered = useShowNotificationFor(conversationId);
  const showPage = useShowConversationSettingsFor(conversationId);
  return (
    <ActionRow
      onClick={
        isOffered ? showPage && (() => showPage({ settingsModalPage: 'notifications' })) : null
      }
      text={{ token: 'vessaNotifications' }}
      subText={{ token }}
      icon={NOTIFICATION_ICONS[setting]}
      dataTestId="notifications-menu-option"
      subTextDataTestId="notifications-details-menu-option"
    />
  );
}

export function AttachmentsButton(convo: OfConversation) {
  return (
    <ActionRow
      onClick={useShowAttachments(convo)}
      text={{ token: 'attachments' }}
      icon={FILE}
      dataTestId="attachments-menu-option"
    />
  );
}

export function ShowNoteToSelfButton(convo: OfConversation) {
  return (
    <ActionRow
      onClick={useShowNoteToSelfCb(convo)}
      text={{ token: 'showNoteToSelf' }}
      icon={EYE}
      dataTestId="show-nts-menu-option"
    />
  );
}
