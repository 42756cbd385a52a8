/*
 * Builds the start page of the settings around our own account id, which it reads from the store
 * and passes to the parts that need it. The profile can switch to a QR code in place, and the line
 * below it copies our number or id. Editing the profile happens in a separate dialog, opened
 * through the store from the pencil or the name.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { cachedZeltoline } from '../../../network/lines/line_identity';
import { prettyZeltoline } from '../../../network/lines/zeltoline';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { useAvatarPath, useOurConversationUsername } from '../../../store/conversations/hooks';
import { updateConversationDetailsModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { useOurPkStr } from '../../../store/user/selectors';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalPencilIcon } from '../../../ui/dialog/parts';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { AccountIdPill } from '../../common/identity/AccountIdPill';
import { ProfileHeader, ProfileName } from '../../common/identity/ProfileHeader';
import { QRView } from '../../common/identity/QRView';
import { VessaIDNotEditable } from '../../common/identity/VessaIDNotEditable';
import { useUserSettingsCloseAction, useUserSettingsTitle } from '../page_rules';
import { UserSettingsModalContainer } from '../SettingsPage';
import { Entries } from './Entries';
import styles from './home.module.css';
import { VessaInfo } from './VessaInfo';

/** The first page: our profile, and links to all other pages. */
export function DefaultSettingPage(state: UserSettingsPageState) {
  const dispatch = useAppDispatch();
  const us = useOurPkStr();
  // Shared by the pencil in the header and the profile name, so both open the same dialog for our
  // own conversation.
  const editProfile = () => dispatch(updateConversationDetailsModal({ conversationId: us }));
  // The close action and the title come from hooks called inside the JSX. They must stay outside
  // conditions, since React needs the same hooks in the same order at every render.
  return (
    <UserSettingsModalContainer
      onClose={useUserSettingsCloseAction(state)}
      headerChildren={
        <ModalBasicHeader
          title={useUserSettingsTitle(state)}
          showExitIcon
          extraRightButton={<ModalPencilIcon onClick={editProfile} />}
        />
      }
    >
      <div className={styles.page}>
        <Profile us={us} onEdit={editProfile} />
        <AccountIdPill accountType="ours" />
        <OurLine us={us} />
        <Entries />
        <VessaInfo />
      </div>
    </UserSettingsModalContainer>
  );
}

/**
 * Keeps the QR and image states here, so that switching them renders the profile again but not the
 * whole page.
 */
function Profile({ us, onEdit }: { us: string; onEdit: () => void }) {
  const name = useOurConversationUsername();
  const avatarPath = useAvatarPath(us);
  const [isQrShown, setIsQrShown] = useState(false);
  const [enlargedImage, setEnlargedImage] = useState(false);
  // Must stay below the hooks, or fewer of them would run while the QR code is shown and React
  // would fail. The component stays mounted meanwhile, so an enlarged image is still enlarged
  // after leaving the QR code.
  if (isQrShown) return <QRView vessaID={us} onExit={() => setIsQrShown(false)} />;
  return (
    <>
      <ProfileHeader
        conversationId={us}
        avatarPath={avatarPath}
        dataTestId="avatar-edit-profile-dialog"
        enlargedImage={enlargedImage}
        toggleEnlargedImage={() => setEnlargedImage(!enlargedImage)}
        onPlusAvatarClick={null}
        onQRClick={() => setIsQrShown(true)}
      />
      <ProfileName profileName={name} onClick={onEdit} />
    </>
  );
}

/**
 * Shows and copies our Zeltoline, an 11-digit number. Copies the account id as long as the Zeltoline is
 * unknown.
 */
function OurLine({ us }: { us: string }) {
  const copy = async () => {
    // Looks the number up at the click and not while rendering, so a number that became known in
    // the meantime is copied without a new render.
    const line = cachedZeltoline(us);
    await window.clipboard.writeText(line ? prettyZeltoline(line) : us);
    // Waits for the clipboard, so the notice doesn't appear if writing fails.
    ToastUtils.pushCopiedToClipBoard();
  };
  // The text and the icon button share one handler, so a click on either copies the same value.
  return (
    <div className={styles.line}>
      <VessaIDNotEditable
        vessaId={us}
        displayType="2lines"
        dataTestId="your-account-id"
        onClick={copy}
      />
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.COPY}
        iconSize="small"
        iconColor="var(--text-primary-color)"
        ariaLabel={tr('copy')}
        onClick={copy}
      />
    </div>
  );
}
