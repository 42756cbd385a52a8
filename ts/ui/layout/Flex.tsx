import { type HTMLMotionProps, motion } from 'motion/react';
import type { ComponentProps, CSSProperties } from 'react';
import { type LayoutProps, splitLayout } from './layout_props';

interface FlexLayout
  extends LayoutProps<
    | 'alignItems'
    | 'flexBasis'
    | 'flexDirection'
    | 'flexGrow'
    | 'flexShrink'
    | 'flexWrap'
    | 'justifyContent'
    | 'margin'
    | 'marginBlock'
    | 'marginInline'
    | 'maxHeight'
    | 'maxWidth'
    | 'minHeight'
    | 'minWidth'
    | 'overflow'
    | 'overflowX'
    | 'overflowY'
    | 'padding'
    | 'paddingBlock'
    | 'paddingInline'
  > {
  /** Uses `display: flex`. Otherwise the element is a block. */
  $container?: boolean;
  $flexGap?: CSSProperties['gap'];
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
}

export type FlexProps = ComponentProps<'div'> & FlexLayout;
export type AnimatedFlexProps = HTMLMotionProps<'div'> & FlexLayout;

const RENAMED = { $flexGap: 'gap', width: 'width', height: 'height' } as const;

export function Flex({ $container, style, ...props }: FlexProps) {
  const { layout, elementProps } = splitLayout(props, RENAMED);
  return <div {...elementProps} style={{ ...buildDisplay($container), ...layout, ...style }} />;
}

/** The same as `Flex`, but also accepts the properties for animations. */
export function AnimatedFlex({ $container, style, ...props }: AnimatedFlexProps) {
  const { layout, elementProps } = splitLayout(props, RENAMED);
  return (
    <motion.div {...elementProps} style={{ ...buildDisplay($container), ...layout, ...style }} />
  );
}

function buildDisplay(isContainer?: boolean): CSSProperties {
  return isContainer ? { display: 'flex' } : {};
}
