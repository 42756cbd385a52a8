/** The avatar and the name at the top of a profile. */
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { Avatar } from '../avatar/Avatar';
import { AvatarSize } from '../avatar/avatar_size';
import { AvatarQrCodeButton } from '../avatar/buttons';
import styles from './identity.module.css';

interface ProfileAvatarProps {
  conversationId: string;
  avatarPath: string | null;
  avatarSize: number;
  /** A new picture that is not saved yet. */
  newAvatarObjectUrl?: string | null;
  onAvatarClick?: () => void;
  /** Called by the button for changing the picture. Without this function, there is no such button. */
  onPlusAvatarClick?: (() => void) | null;
  dataTestId?: string;
}

export function ProfileAvatar({
  conversationId,
  avatarPath,
  newAvatarObjectUrl,
  avatarSize,
  onAvatarClick,
  onPlusAvatarClick,
  dataTestId,
}: ProfileAvatarProps) {
  return (
    <Avatar
      pubkey={conversationId}
      size={avatarSize}
      forcedAvatarPath={newAvatarObjectUrl || avatarPath || undefined}
      tabIndex={0}
      onAvatarClick={onAvatarClick}
      onPlusAvatarClick={onPlusAvatarClick ?? undefined}
      dataTestId={dataTestId}
    />
  );
}

interface ProfileHeaderProps
  extends Pick<ProfileAvatarProps, 'avatarPath' | 'conversationId' | 'dataTestId'> {
  enlargedImage: boolean;
  toggleEnlargedImage: () => void;
  onPlusAvatarClick: (() => void) | null;
  /** Called by the button for the QR code. Without this function, there is no such button. */
  onQRClick: (() => void) | null;
}

/** The avatar with its buttons. A click on the picture enlarges it. */
export function ProfileHeader({
  enlargedImage,
  toggleEnlargedImage,
  onQRClick,
  ...avatar
}: ProfileHeaderProps) {
  const avatarSize = enlargedImage ? AvatarSize.HUGE : AvatarSize.XL;
  return (
    <div className={styles.profileHeader}>
      <ProfileAvatar {...avatar} avatarSize={avatarSize} onAvatarClick={toggleEnlargedImage} />
      {onQRClick && <AvatarQrCodeButton avatarSize={avatarSize} onQRClick={onQRClick} />}
    </div>
  );
}

interface ProfileNameProps {
  profileName: string;
  onClick: () => void;
}

export function ProfileName({ profileName, onClick }: ProfileNameProps) {
  return (
    <button
      type="button"
      className={`${styles.profileName} ${focusVisibleOutline}`}
      data-testid="your-profile-name"
      onClick={onClick}
    >
      {profileName}
    </button>
  );
}
