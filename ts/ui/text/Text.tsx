/*
 * Wraps text in a `div` whose look is chosen by props, and offers a variant that takes a string
 * and a separate hint with a bullet. The props with a dollar sign are taken out before the rest is
 * spread, so they don't reach the DOM.
 */
import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import styles from './text.module.css';

interface TextWithChildrenProps extends ComponentProps<'div'> {
  $subtle?: boolean;
  $maxWidth?: CSSProperties['maxWidth'];
  $padding?: CSSProperties['padding'];
  $textAlign?: CSSProperties['textAlign'];
  /** Keeps the text on one line and cuts it with an ellipsis. */
  $ellipsisOverflow?: boolean;
}

export function TextWithChildren({
  $subtle,
  $maxWidth,
  $padding,
  $textAlign,
  $ellipsisOverflow,
  className = '',
  style,
  ...props
}: TextWithChildrenProps) {
  const classes = [
    styles.text,
    $subtle && styles.subtle,
    $ellipsisOverflow && styles.oneLine,
    className,
  ];
  // `style` is spread last, so it overrides the values from the other props.
  const look = { maxWidth: $maxWidth, padding: $padding, textAlign: $textAlign, ...style };
  return <div {...props} className={classes.filter(Boolean).join(' ')} style={look} />;
}

export function Text({
  text,
  ...props
}: Omit<TextWithChildrenProps, 'children'> & { text: string }) {
  return <TextWithChildren {...props}>{text}</TextWithChildren>;
}

export function HintText({ children }: { children: ReactNode }) {
  return (
    <span className={styles.hint}>
      <b>•</b> {children}
    </span>
  );
}
