import { type HTMLMotionProps, motion } from 'motion/react';
import type { ComponentProps, CSSProperties } from 'react';

/** Layout styles as properties: `$flexGrow` sets the style `flexGrow`. */
type LayoutProps<Name extends keyof CSSProperties> = {
  [N in Name as `$${N}`]?: CSSProperties[N];
};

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
  /** If true, the element uses `display: flex`, otherwise `display: block`. */
  $container?: boolean;
  $flexGap?: CSSProperties['gap'];
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
}

export type FlexProps = ComponentProps<'div'> & FlexLayout;
type AnimatedFlexProps = HTMLMotionProps<'div'> & FlexLayout;

/** Most properties are named after their style, such as `$margin`. These are the exceptions. */
const RENAMED: Record<string, keyof CSSProperties> = {
  $flexGap: 'gap',
  width: 'width',
  height: 'height',
};

export function Flex({ $container, style, ...props }: FlexProps) {
  const { layout, elementProps } = splitLayout(props);
  return <div {...elementProps} style={{ ...buildDisplay($container), ...layout, ...style }} />;
}

/** The same as `Flex`, but also accepts the properties for animations. */
export function AnimatedFlex({ $container, style, ...props }: AnimatedFlexProps) {
  const { layout, elementProps } = splitLayout(props);
  return (
    <motion.div {...elementProps} style={{ ...buildDisplay($container), ...layout, ...style }} />
  );
}

function buildDisplay(isContainer?: boolean): CSSProperties {
  return isContainer ? { display: 'flex' } : {};
}

/** Separates the layout styles from the other properties. */
function splitLayout(props: object): { layout: CSSProperties; elementProps: object } {
  const layout: Record<string, unknown> = {};
  const elementProps: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(props)) {
    const style = RENAMED[name] ?? (name.startsWith('$') ? name.slice(1) : undefined);
    if (style === undefined) elementProps[name] = value;
    else if (value !== undefined) layout[style] = value;
  }
  return { layout, elementProps };
}
