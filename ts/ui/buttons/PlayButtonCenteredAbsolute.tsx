/*
 * Draws a round play sign in the centre of the nearest positioned ancestor, which the caller has
 * to provide. It handles no clicks, so they bubble up to the element around it.
 */
import type { CSSProperties } from 'react';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { LucideIcon } from '../icons/LucideIcon';
import type { IconSize } from '../icons/sizes';

const COVER: CSSProperties = {
  position: 'absolute',
  zIndex: 0,
  inset: 0,
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
};
/**
 * The padding grows with the font size: at 20 pixels, it is 8 pixels.
 */
const SIGN: CSSProperties = {
  padding: '0.4em',
  borderRadius: '50%',
  backgroundColor: 'var(--chat-buttons-background-color)',
};

/** The play icon over the preview of a video. The preview itself is the button. */
export function PlayButtonCenteredAbsolute({ iconSize }: { iconSize: IconSize }) {
  return (
    <div style={COVER}>
      <LucideIcon
        unicode={LUCIDE_ICONS_UNICODE.PLAY}
        iconSize={iconSize}
        iconColor="var(--chat-buttons-icon-color)"
        style={SIGN}
      />
    </div>
  );
}
