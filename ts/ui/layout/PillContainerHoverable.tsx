/*
 * Draws a pill-shaped frame that becomes a keyboard-operable button when it gets a click handler,
 * and a flex container for the content's size.
 */
import type { ComponentProps, CSSProperties, SyntheticEvent } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';
import { Flex, type FlexProps } from './Flex';
import styles from './pill.module.css';

interface PillContainerHoverableProps extends Omit<ComponentProps<'div'>, 'onClick'> {
  onClick?: (event: SyntheticEvent) => void;
  $padding?: CSSProperties['padding'];
  $margin?: CSSProperties['margin'];
}

/** A row in a rounded frame. With `onClick`, it is a button. */
export function PillContainerHoverable({
  onClick,
  $padding,
  $margin,
  style,
  ...props
}: PillContainerHoverableProps) {
  // Without `onClick` this is undefined, and spreading it adds nothing. With it, the same handler
  // serves clicks and key presses, because a div has no key handling of its own.
  const button = onClick && {
    role: 'button',
    onClick,
    onKeyDown: createButtonOnKeyDownForClickEventHandler(onClick),
  };
  return (
    <div
      {...props}
      {...button}
      className={onClick ? `${styles.pill} ${styles.button}` : styles.pill}
      style={{ padding: $padding, margin: $margin, ...style }}
      tabIndex={onClick ? 0 : -1}
    />
  );
}

/** The container that defines the size of a pill. */
export function StyledPillContainerHoverable(props: FlexProps) {
  // The properties come after the defaults, so a caller can change the alignment, but the class is
  // fixed.
  return <Flex $container $alignItems="center" {...props} className={styles.container} />;
}
