/*
 * Frames the first settings page in a modal with a title, an exit icon and, when something can be
 * edited, a pencil button. The page state supplies the title and the close action, while the
 * conversation id alone drives the edit button and the page content.
 */
import { tr } from '../../../../localization/locale_tools';
import type { ConversationSettingsModalState } from '../../../../shared/dialogs';
import { useIsPublic } from '../../../../store/conversations/hooks';
import { focusVisibleOutline } from '../../../../ui/buttons/focus_visible';
import { ModalBasicHeader } from '../../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal } from '../../../../ui/dialog/VessaWrapperModal';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { useShowUpdateGroupOrCommunityDetailsCb } from '../../../actions/group_details';
import { useChangeNickname } from '../../../actions/nickname';
import { DefaultConversationSettingsPage } from './DefaultConversationSettingsPage';
import { useCloseActionFromPage, useTitleFromPage } from './page_hooks';

/** The first page of the dialog. */
export function DefaultConversationSettingsModal(state: ConversationSettingsModalState) {
  const title = useTitleFromPage(state.settingsModalPage);
  // With settingsModalPage 'default' there is no page to go back to, so this dispatches
  // updateConversationSettingsModal(null), which closes the dialog.
  const close = useCloseActionFromPage(state);
  const editButton = useEditButton(state.conversationId);
  return (
    <VessaWrapperModal
      modalId="conversationSettingsModal"
      headerChildren={
        <ModalBasicHeader title={title} bigHeader showExitIcon extraRightButton={editButton} />
      }
      onClose={close}
      shouldOverflow
      topAnchor="5vh"
      allowOutsideClick={false}
    >
      <DefaultConversationSettingsPage conversationId={state.conversationId} />
    </VessaWrapperModal>
  );
}

/** Returns the button that changes a contact's nickname, or the details of a group or community. */
function useEditButton(conversationId: string) {
  const changeNickname = useChangeNickname(conversationId);
  const changeDetails = useShowUpdateGroupOrCommunityDetailsCb(conversationId);
  const isPublic = useIsPublic(conversationId);
  // Used when there is no nickname callback: 'edit-community-details' for a community,
  // 'edit-group-name' otherwise.
  const groupTestId = isPublic ? 'edit-community-details' : 'edit-group-name';
  // Same precedence as in ConversationTitleDialog, so that the pencil and the title start the same
  // edit. The test id below has to follow it too, which is why it checks changeNickname first. If
  // both callbacks are missing, the value is nullish and no button is drawn.
  const edit = changeNickname ?? changeDetails;
  return (
    edit && (
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.PENCIL}
        ariaLabel={tr('edit')}
        iconSize="medium"
        iconColor="var(--text-primary-color)"
        focusVisibleEffect={focusVisibleOutline}
        dataTestId={changeNickname ? 'set-nickname-confirm-button' : groupTestId}
        onClick={edit}
      />
    )
  );
}
