export const IconSizeToPx = { small: 15, medium: 20, large: 25, huge: 30, huge2: 40, max: 50 };
export type IconSize = keyof typeof IconSizeToPx;

export const IconSizeToPxStr = Object.fromEntries(
  Object.entries(IconSizeToPx).map(([name, pixels]) => [name, `${pixels}px`]),
) as Record<IconSize, string>;
