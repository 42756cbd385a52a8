/** How a person or a group is shown at the head of its own page. */
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { Avatar } from '../avatar/Avatar';
import { AvatarSize } from '../avatar/avatar_size';
import { AvatarQrCodeButton } from '../avatar/buttons';
import styles from './identity.module.css';

interface ProfileAvatarProps {
  conversationId: string;
  avatarPath: string | null;
  avatarSize: number;
  /** a picture that is only being chosen */
  newAvatarObjectUrl?: string | null;
  onAvatarClick?: () => void;
  /** Without it there is no button that changes the picture. */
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
  /** Without it there is no button for the QR code. */
  onQRClick: (() => void) | null;
}

/** A press on the picture enlarges it. */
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
