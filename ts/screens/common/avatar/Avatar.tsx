import { type ReactNode, useState } from 'react';
import { useSortedGroupMembers } from '../../../store/conversations/group_hooks';
import {
  useAvatarPath,
  useConversationUsernameWithFallback,
  useIsClosedGroup,
} from '../../../store/conversations/hooks';
import { getState } from '../../../store/page_store';
import { useOurPkStr } from '../../../store/user/selectors';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { VessaIcon } from '../../../ui/icons/VessaIcon';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import { avatarGradient, avatarInitial } from '../../../ui/look/avatar_colors';
import { log } from '../../../util/logger';
import { useEncryptedFileFetch } from '../hooks/use_encrypted_file_fetch';
import styles from './avatar.module.css';
import { PlusAvatarButton } from './buttons';
import { UnknownMember } from './UnknownMember';

interface AvatarProps {
  /** The id of a person, group or community. Its name and picture are used unless others are given. */
  pubkey?: string;
  size: number;
  /** A JPEG picture that replaces the stored one. */
  base64Data?: string;
  /** A file or an object URL that replaces the stored picture. */
  forcedAvatarPath?: string;
  /** Replaces the name, whose initial is shown if there is no picture. */
  forcedName?: string;
  onAvatarClick?: () => void;
  /** Called by the button that changes the picture. Only the two large sizes can have this button. */
  onPlusAvatarClick?: () => void;
  /** Adds the crown of an admin. */
  showCrown?: boolean;
  /** By default, Tab skips the avatar, since its action is also available elsewhere. */
  tabIndex?: number;
  dataTestId?: string;
  imageDataTestId?: string;
}

/** The round picture of a person, a group or a community. */
export function Avatar({
  pubkey,
  size,
  base64Data,
  forcedAvatarPath,
  forcedName,
  onAvatarClick,
  onPlusAvatarClick,
  showCrown,
  tabIndex = -1,
  dataTestId,
  imageDataTestId,
}: AvatarProps) {
  const name = useConversationUsernameWithFallback(false, pubkey);
  const isClosedGroup = useIsClosedGroup(pubkey);
  const { picture, giveUp } = usePicture(pubkey, base64Data, forcedAvatarPath);
  const canBeReached = tabIndex >= 0;
  const drawPlaceHolder = (): ReactNode =>
    pubkey && isClosedGroup ? (
      <ClosedGroupAvatar convoId={pubkey} size={size} />
    ) : (
      <AvatarPlaceHolder diameter={size} name={forcedName ?? name} />
    );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: without `tabIndex`, only the mouse uses it
    <div
      {...(canBeReached && { role: 'button', tabIndex, 'aria-label': forcedName ?? name })}
      className={`${styles.avatar} ${focusVisibleOutline}`}
      style={{ width: size, height: size, cursor: onAvatarClick && 'pointer' }}
      data-testid={dataTestId}
      onClick={event => {
        // While messages are being selected, a click selects the message of this avatar.
        if (!onAvatarClick || getState()?.conversations.selectedMessageIds.length) return;
        event.preventDefault();
        event.stopPropagation();
        onAvatarClick();
      }}
      onKeyDown={
        canBeReached && onAvatarClick
          ? createButtonOnKeyDownForClickEventHandler(onAvatarClick)
          : undefined
      }
    >
      {picture ? (
        <img
          src={picture}
          alt=""
          draggable={false}
          data-testid={imageDataTestId}
          onError={giveUp}
        />
      ) : (
        drawPlaceHolder()
      )}
      {onPlusAvatarClick && (
        <PlusAvatarButton
          avatarSize={size}
          hasImage={Boolean(picture)}
          isClosedGroup={isClosedGroup}
          dataTestId="image-upload-section"
          onClick={onPlusAvatarClick}
        />
      )}
      {showCrown && <CrownIcon />}
    </div>
  );
}

/**
 * Returns the URL of the picture. If the picture can't be shown, call `giveUp`: the URL is then undefined
 * until there is a new picture.
 */
function usePicture(pubkey?: string, base64Data?: string, forcedAvatarPath?: string) {
  const ownPath = useAvatarPath(pubkey);
  const path = forcedAvatarPath ?? ownPath ?? '';
  const { urlToLoad } = useEncryptedFileFetch(path, '', true);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const url = base64Data ? `data:image/jpeg;base64,${base64Data}` : urlToLoad;
  return {
    picture: url === brokenUrl ? undefined : url,
    giveUp() {
      const where = base64Data ? 'base64 data' : `${url} ${path}`;
      log.warn('Avatar: Image failed to load; failing over to placeholder', where);
      setBrokenUrl(url);
    },
  };
}

/** The avatar of a group without a picture: those of two members, the second in front of the first. */
function ClosedGroupAvatar({ convoId, size }: { convoId: string; size: number }) {
  const [first, second] = useFirstMembers(convoId);
  const innerSize = Math.floor((size * 8) / 11);
  if (innerSize === 0) throw new Error(`Invalid avatar size ${size}`);
  return (
    <div className={styles.collage}>
      <Avatar pubkey={first} size={innerSize} />
      {second ? (
        <Avatar pubkey={second} size={innerSize} />
      ) : (
        <UnknownMember groupId={convoId} size={innerSize} />
      )}
    </div>
  );
}

/** The initial of a name, on colours that depend on the name. */
function AvatarPlaceHolder({ diameter, name }: { diameter: number; name: string }) {
  const fontSize = Math.round(diameter * 0.4);
  return (
    <span
      aria-hidden
      className={styles.placeHolder}
      style={{ background: avatarGradient(name), fontSize }}
    >
      {avatarInitial(name)}
    </span>
  );
}

/** Marks an admin. */
function CrownIcon() {
  return (
    <span className={styles.crown}>
      <VessaIcon iconType="crown" iconSize="small" iconColor="currentColor" iconPadding="2px" />
    </span>
  );
}

/**
 * Returns the two members whose avatars stand for a group without a picture. Prefers other members to
 * ourselves. Returns only us if no other member is known.
 */
function useFirstMembers(groupId: string): string[] {
  const members = useSortedGroupMembers(groupId);
  const us = useOurPkStr();
  if (members.length < 2) return [us];
  const others = members.filter(member => member !== us);
  return [...others, us].slice(0, 2);
}
