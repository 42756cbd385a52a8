import type { ReactNode } from 'react';
import { useState } from 'react';
import {
  useAvatarPath,
  useConversationUsernameWithFallback,
  useIsClosedGroup,
} from '../../../store/conversations/hooks';
import { getState } from '../../../store/page_store';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import { log } from '../../../util/logger';
import { useEncryptedFileFetch } from '../hooks/use_encrypted_file_fetch';
import { AvatarPlaceHolder } from './AvatarPlaceHolder';
import styles from './avatar.module.css';
import { PlusAvatarButton } from './buttons';
import { CrownIcon } from './CrownIcon';
import { UnknownMember } from './UnknownMember';
import { useFirstMembers } from './use_first_members';

interface AvatarProps {
  /** of a person, a group or a community; all that is not given is looked up from it */
  pubkey?: string;
  size: number;
  /** a JPEG picture in place of the stored one */
  base64Data?: string;
  /** a file or an object URL in place of the stored picture */
  forcedAvatarPath?: string;
  /** in place of the name whose first letter stands for a missing picture */
  forcedName?: string;
  onAvatarClick?: () => void;
  /** Changes the picture. Only the two large sizes have a button for it. */
  onPlusAvatarClick?: () => void;
  /** for admins */
  showCrown?: boolean;
  /** Where the keyboard reaches it. By default it does not: what it does can be done beside it, too. */
  tabIndex?: number;
  dataTestId?: string;
  imageDataTestId?: string;
}

/** The round picture that stands for somebody everywhere. */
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
    // biome-ignore lint/a11y/noStaticElementInteractions: for the mouse alone it is a part of what surrounds it
    <div
      {...(canBeReached && { role: 'button', tabIndex, 'aria-label': forcedName ?? name })}
      className={`${styles.avatar} ${focusVisibleOutline}`}
      style={{ width: size, height: size, cursor: onAvatarClick && 'pointer' }}
      data-testid={dataTestId}
      onClick={event => {
        // while messages are selected, a click selects one more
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

/** One that cannot be shown is none. The next one may well be. */
function usePicture(pubkey?: string, base64Data?: string, forcedAvatarPath?: string) {
  const ownPath = useAvatarPath(pubkey);
  const path = forcedAvatarPath ?? ownPath ?? '';
  const { urlToLoad } = useEncryptedFileFetch(path, '', true);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const url = base64Data ? `data:image/jpeg;base64,${base64Data}` : urlToLoad;
  return {
    picture: url === brokenUrl ? undefined : url,
    giveUp() {
      const where = base64Data ? 'given with it' : `${url} ${path}`;
      log.warn('Avatar: Image failed to load; failing over to placeholder', where);
      setBrokenUrl(url);
    },
  };
}

/** Two of its members, the second in front of the first. */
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
