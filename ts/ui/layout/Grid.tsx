/*
 * Boxes that take their grid and size styles as properties, in a plain and an animated form. Both
 * pass their properties through `splitLayout` with the same table of names, which sends styles to
 * the `style` attribute and leaves the rest for the element. Styles are then merged in a fixed
 * order: display defaults, layout properties, and finally the caller's `style`, which wins.
 */
import { type HTMLMotionProps, motion } from 'motion/react';
import type { ComponentProps, CSSProperties } from 'react';
import { type LayoutProps, splitLayout } from './layout_props';

/**
 * These names have no `$`, so `splitLayout` recognises them only through this table; otherwise
 * `width` would reach the element as an attribute. The keys also define which plain properties
 * `GridLayout` accepts.
 */
const COMMON = {
  margin: 'margin',
  marginBlock: 'marginBlock',
  marginInline: 'marginInline',
  padding: 'padding',
  paddingBlock: 'paddingBlock',
  paddingInline: 'paddingInline',
  width: 'width',
  height: 'height',
  maxWidth: 'maxWidth',
  maxHeight: 'maxHeight',
  minWidth: 'minWidth',
  minHeight: 'minHeight',
  overflow: 'overflow',
} as const;

/**
 * Removing the `$` would give `gridGap` instead of `gap`, so these need entries of their own.
 */
const RENAMED = {
  ...COMMON,
  $gridGap: 'gap',
  $gridColumnGap: 'columnGap',
  $gridRowGap: 'rowGap',
} as const;

interface GridLayout
  extends LayoutProps<
      | 'alignContent'
      | 'alignItems'
      | 'alignSelf'
      | 'gridArea'
      | 'gridAutoColumns'
      | 'gridAutoFlow'
      | 'gridAutoRows'
      | 'gridColumn'
      | 'gridRow'
      | 'gridTemplateAreas'
      | 'gridTemplateColumns'
      | 'gridTemplateRows'
      | 'justifyContent'
      | 'justifyItems'
      | 'justifySelf'
      | 'order'
      | 'placeSelf'
    >,
    Pick<CSSProperties, keyof typeof COMMON> {
  /** Lays the children out as a grid; without it the box is a plain block. */
  $container?: boolean;
  $gridGap?: CSSProperties['gap'];
  $gridColumnGap?: CSSProperties['columnGap'];
  $gridRowGap?: CSSProperties['rowGap'];
}

export type GridProps = ComponentProps<'div'> & GridLayout;
export type AnimatedGridProps = HTMLMotionProps<'div'> & GridLayout;

export function Grid({ $container, style, ...props }: GridProps) {
  const { layout, elementProps } = splitLayout(props, RENAMED);
  return <div {...elementProps} style={{ ...buildDisplay($container), ...layout, ...style }} />;
}

/** The same box, which also takes where its animation starts and ends. */
export function AnimatedGrid({ $container, style, ...props }: AnimatedGridProps) {
  const { layout, elementProps } = splitLayout(props, RENAMED);
  return (
    <motion.div {...elementProps} style={{ ...buildDisplay($container), ...layout, ...style }} />
  );
}

/**
 * `justifyContent` is only a default: `$justifyContent="center"` replaces it, while an undefined
 * value is dropped by `splitLayout` and keeps 'start'.
 */
function buildDisplay(isContainer?: boolean): CSSProperties {
  return isContainer ? { display: 'grid', justifyContent: 'start' } : {};
}
