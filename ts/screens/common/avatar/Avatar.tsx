import { useState } from 'react';
import {
  useAvatarPath,
  useConversationUsernameWithFallback,
} from '../../../store/conversations/hooks';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import { log } from '../../../util/logger';
import { useEncryptedFileFetch } from '../hooks/use_encrypted_file_fetch';
import { AvatarPlaceHolder } from './AvatarPlaceHolder';
import styles from './avatar.module.css';
import { CrownIcon } from './CrownIcon';

/** Diameters in pixels. */
export const AvatarSize = { XS: 28, S: 36, M: 48, XL: 90, HUGE: 190 } as const;

interface AvatarProps {
  /** of a person, a group or a community */
  pubkey: string;
  size: number;
  /** in place of the name whose first letter stands for a missing picture */
  forcedName?: string;
  onAvatarClick?: () => void;
  /** for admins */
  showCrown?: boolean;
  /** where the keyboard reaches it; by default it does not */
  tabIndex?: number;
  dataTestId?: string;
}

/** The round picture that stands for somebody everywhere. */
export function Avatar({
  pubkey,
  size,
  forcedName,
  onAvatarClick,
  showCrown,
  tabIndex = -1,
  dataTestId,
}: AvatarProps) {
  const path = useAvatarPath(pubkey) ?? '';
  const name = useConversationUsernameWithFallback(false, pubkey);
  const { urlToLoad } = useEncryptedFileFetch(path, '', true);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const hasPicture = urlToLoad && urlToLoad !== brokenUrl;
  return (
    // biome-ignore lint/a11y/useSemanticElements: it stands within rows that are buttons themselves
    <div
      role="button"
      tabIndex={tabIndex}
      className={`${styles.avatar} ${focusVisibleOutline}`}
      style={{ width: size, height: size, cursor: onAvatarClick && 'pointer' }}
      data-testid={dataTestId}
      onClick={event => {
        if (!onAvatarClick) return;
        event.preventDefault();
        event.stopPropagation();
        onAvatarClick();
      }}
      onKeyDown={onAvatarClick && createButtonOnKeyDownForClickEventHandler(onAvatarClick)}
    >
      {hasPicture ? (
        <img
          src={urlToLoad}
          alt=""
          draggable={false}
          onError={() => {
            log.warn('Avatar: Image failed to load; failing over to placeholder', path);
            setBrokenUrl(urlToLoad);
          }}
        />
      ) : (
        <AvatarPlaceHolder diameter={size} name={forcedName ?? name ?? '0'} />
      )}
      {showCrown && <CrownIcon />}
    </div>
  );
}
