import type { CSSProperties } from 'react';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import type { IconSize } from '../icons/sizes';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';

const COVER: CSSProperties = {
  position: 'absolute',
  zIndex: 0,
  inset: 0,
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
};

/** Lies over a video's picture, which takes the clicks. */
export function PlayButtonCenteredAbsolute({ iconSize }: { iconSize: IconSize }) {
  return (
    <div style={COVER}>
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.PLAY}
        iconSize={iconSize}
        iconColor="var(--chat-buttons-icon-color)"
        backgroundColor="var(--chat-buttons-background-color)"
        iconStyle={{ padding: '0.4em' }}
        tabIndex={-1}
      />
    </div>
  );
}
