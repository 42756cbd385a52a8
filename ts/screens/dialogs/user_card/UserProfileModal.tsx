/*
 * Draws a dialog about one person and lets the user start a private chat with them. The caller
 * passes a conversation id, which may be blinded, and the real id if it is known. The component
 * first derives from these which id to show and whether the person can be written to, and the
 * buttons, the QR code and the help text follow from that. Starting a chat finds or creates the
 * conversation, makes it active and opens it, and only then does the dialog close.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { shortenDisplayName } from '../../../messaging/profiles/shorten_display_name';
import { prettyZeltoline } from '../../../network/lines/zeltoline';
import { NetworkTime } from '../../../network/storage/network_time';
import { type DialogOptions, VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { PubKey } from '../../../shared/pub_key';
import {
  useConversationUsernameWithFallback,
  useHasDisabledBlindedMsgRequests,
} from '../../../store/conversations/hooks';
import { openConversationWithMessages } from '../../../store/conversations/open_conversation';
import { updateUserProfileModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { CopyToClipboardButton } from '../../../ui/buttons/CopyToClipboard';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalBottomButtonWithBorder } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { Localizer } from '../../../ui/text/Localizer';
import { TextWithChildren } from '../../../ui/text/Text';
import { runAction } from '../../actions/run_action';
import { useZeltoline } from '../../common/hooks/use_zeltoline';
import { AccountIdPill } from '../../common/identity/AccountIdPill';
import { ProfileHeader } from '../../common/identity/ProfileHeader';
import { QRView } from '../../common/identity/QRView';
import { VessaIDNotEditable } from '../../common/identity/VessaIDNotEditable';
import { useEnterKey } from '../../common/keyboard/use_enter_key';
import { ConversationTitleDialog } from '../conversation_settings/header/ConversationTitleDialog';
import { UsernameFallback } from '../conversation_settings/header/UsernameFallback';
import { IdHelp } from './IdHelp';

type Options = DialogOptions['userProfileModal'];

/** A person's name, picture and id, with a button that opens the chat with them. */
export default function UserProfileModal({ conversationId, realVessaId }: Options) {
  const dispatch = useAppDispatch();
  const isBlinded = PubKey.isBlinded(conversationId);
  const isUnresolved = isBlinded && !realVessaId;
  // The real id replaces a blinded one if it is known. For a blinded conversation "B" with the
  // real id "R" this is "R"; without a real id it stays "B". If the conversation id isn't blinded,
  // the real id is ignored.
  const shownId = (isBlinded && realVessaId) || conversationId;
  // Asks about the id that was passed in, not the shown one, because the setting concerns blinded
  // requests and the shown id may already be the real one.
  const refusesRequests = useHasDisabledBlindedMsgRequests(conversationId);
  // Refusing blinded requests matters only while the real id is unknown. Once it is known, the
  // chat is opened with that id instead.
  const cannotBeWrittenTo = isUnresolved && refusesRequests;
  // There is no lookup for an unresolved id. The copy button is hidden in that case too, so its
  // fallback to the shown id only ever copies an id that isn't blinded or has been resolved.
  const line = useZeltoline(isUnresolved ? undefined : shownId);

  const close = () => dispatch(updateUserProfileModal(null));
  const startConversation = async () => {
    // The Enter key calls this function directly, without the disabled button in between, so the
    // condition is checked here again.
    if (cannotBeWrittenTo) return;
    // The dialog stays open if the chat could not be opened, so the user can try again.
    if (await runAction(() => openChat(shownId))) close();
  };
  useEnterKey('userProfileModal', startConversation);
  const name = useConversationUsernameWithFallback(true, shownId);

  return (
    <VessaWrapperModal
      modalId="userProfileModal"
      ariaLabel={name}
      headerChildren={<ModalBasicHeader title="" showExitIcon />}
      onClose={close}
      $flexGap="var(--margins-md)"
      buttonChildren={
        <ModalActionsContainer>
          <ModalBottomButtonWithBorder
            text={tr('message')}
            buttonType={VessaButtonType.Outline}
            buttonColor={VessaButtonColor.PrimaryDark}
            disabled={cannotBeWrittenTo}
            dataTestId="new-vessa-conversation"
            onClick={startConversation}
          />
          {!isUnresolved && (
            <CopyToClipboardButton
              copyContent={line ? prettyZeltoline(line) : shownId}
              buttonType={VessaButtonType.Outline}
              buttonColor={VessaButtonColor.PrimaryDark}
              dataTestId="copy-button-account-id"
            />
          )}
        </ModalActionsContainer>
      }
    >
      <Picture id={shownId} hasQrCode={!cannotBeWrittenTo} />
      <ConversationTitleDialog conversationId={shownId} editable={false} />
      <UsernameFallback conversationId={shownId} />
      <AccountIdPill accountType={isUnresolved ? 'blinded' : 'theirs'} />
      <VessaIDNotEditable
        vessaId={shownId}
        displayType={isUnresolved ? 'blinded' : '2lines'}
        tooltipNode={<IdHelp shownId={shownId} isBlinded={isBlinded} isUnresolved={isUnresolved} />}
        dataTestId="account-id"
      />
      {cannotBeWrittenTo && <HasDisabledMsgRequests conversationId={conversationId} />}
    </VessaWrapperModal>
  );
}

/**
 * Shows either the profile header or the QR code in its place. Both flags live here, so an
 * enlarged picture is still enlarged after the QR code is closed. Without a QR code the header
 * gets null as its handler, and nothing else leads to the code.
 */
function Picture({ id, hasQrCode }: { id: string; hasQrCode: boolean }) {
  const [isQrShown, setIsQrShown] = useState(false);
  const [isEnlarged, setIsEnlarged] = useState(false);
  if (isQrShown) return <QRView vessaID={id} onExit={() => setIsQrShown(false)} />;
  return (
    <ProfileHeader
      conversationId={id}
      avatarPath={null}
      onPlusAvatarClick={null}
      onQRClick={hasQrCode ? () => setIsQrShown(true) : null}
      enlargedImage={isEnlarged}
      toggleEnlargedImage={() => setIsEnlarged(!isEnlarged)}
    />
  );
}

/**
 * Looks for an existing chat first and creates a private one only if there is none. Errors are not
 * caught here: they reach runAction in the caller, which then leaves the dialog open.
 */
async function openChat(id: string): Promise<void> {
  const convo =
    ConvoHub.use().findChat(id) ?? (await ConvoHub.use().getOrCreateAndWait(id, 'private'));
  // A chat that is already active keeps the time of its last activity.
  if (!convo.isActive()) {
    // The chat list only shows conversations that have a time of their last activity.
    convo.setActiveAt(NetworkTime.now());
    // Awaited, so the chat is opened only after the new activity time has been committed. If this
    // fails, the chat isn't opened.
    await convo.commit();
  }
  await openConversationWithMessages(convo.id);
}

/**
 * Rendered only for an unresolved id, where the conversation id and the shown id are the same, so
 * the name matches the one in the title.
 */
function HasDisabledMsgRequests({ conversationId }: { conversationId: string }) {
  const name = shortenDisplayName(useConversationUsernameWithFallback(true, conversationId));
  return (
    <TextWithChildren $subtle $textAlign="center" $maxWidth="42ch">
      <Localizer token="messageRequestsTurnedOff" name={name} />
    </TextWithChildren>
  );
}
