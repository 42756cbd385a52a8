/*
 * Provides nine heading components that differ only in their element and font size. Each passes
 * its props to one shared component, which turns the styling props into an inline style and hands
 * the rest to the element.
 */
import type { ComponentProps, CSSProperties } from 'react';

type HeadingElement = 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6';

interface HeadingProps extends Omit<ComponentProps<HeadingElement>, 'color'> {
  margin?: CSSProperties['margin'];
  padding?: CSSProperties['padding'];
  fontWeight?: CSSProperties['fontWeight'];
  color?: string;
  alignText?: CSSProperties['textAlign'];
  dataTestId?: string;
}

/**
 * `element` and `size` come after the spread, so props passed by a caller can't replace them.
 */
export const H1 = (props: HeadingProps) => <Heading {...props} element="h1" size={1} />;
export const H2 = (props: HeadingProps) => <Heading {...props} element="h2" size={2} />;
export const H3 = (props: HeadingProps) => <Heading {...props} element="h3" size={3} />;
export const H4 = (props: HeadingProps) => <Heading {...props} element="h4" size={4} />;
export const H5 = (props: HeadingProps) => <Heading {...props} element="h5" size={5} />;
export const H6 = (props: HeadingProps) => <Heading {...props} element="h6" size={6} />;
/**
 * HTML has no heading below `h6`, so the last three sizes reuse that element and differ only in
 * the font size.
 */
export const H7 = (props: HeadingProps) => <Heading {...props} element="h6" size={7} />;
export const H8 = (props: HeadingProps) => <Heading {...props} element="h6" size={8} />;
export const H9 = (props: HeadingProps) => <Heading {...props} element="h6" size={9} />;

function Heading({
  element: Element,
  size,
  margin = 0,
  padding = 0,
  fontWeight = 700,
  color,
  alignText,
  dataTestId,
  style,
  ...props
}: HeadingProps & { element: HeadingElement; size: number }) {
  const look: CSSProperties = {
    margin,
    padding,
    fontWeight,
    color,
    textAlign: alignText,
    fontSize: `var(--font-size-h${size})`,
    lineHeight: 1,
  };
  // The caller's `style` comes last and wins over the styling props: `margin={5}` with `style={{
  // margin: 0 }}` gives 0.
  return <Element {...props} data-testid={dataTestId} style={{ ...look, ...style }} />;
}
