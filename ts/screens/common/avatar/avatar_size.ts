/** Diameters in pixels. */
export const AvatarSize = { XS: 28, S: 36, M: 48, XL: 90, HUGE: 190 } as const;

/** Only the two large sizes have room for buttons at their edge. */
type ActionAvatarSize = typeof AvatarSize.XL | typeof AvatarSize.HUGE;

export function isAvatarActionSupportedAvatarSize(size: number): size is ActionAvatarSize {
  return size === AvatarSize.XL || size === AvatarSize.HUGE;
}
