import type { ComponentProps, KeyboardEvent, MouseEvent } from 'react';
import { isEnterKey } from '../keyboard/key_predicates';
import styles from './icon_button.module.css';

export interface IconButtonFrameProps extends Omit<ComponentProps<'button'>, 'onClick'> {
  /** The caller's colour for the icon, which then changes for nothing. */
  color?: string;
  isSelected?: boolean;
  /** A class that says how the button shows the focus of the keyboard. */
  focusVisibleEffect?: string;
  /** Nothing is given for a press of Enter. */
  onClick?: (event?: MouseEvent<HTMLButtonElement>) => void;
}

/** The frame of every icon button. What it answers does not reach the elements around it. */
export function StyledVessaIconButton({
  color,
  isSelected,
  focusVisibleEffect,
  onClick,
  className,
  style,
  ...button
}: IconButtonFrameProps) {
  const canRun = onClick !== undefined && !button.disabled;
  const run = (event: MouseEvent<HTMLButtonElement>) => {
    if (!canRun) return;
    event.stopPropagation();
    onClick(event);
  };
  const runByKey = (event: KeyboardEvent<HTMLButtonElement>) => {
    // without an action of its own, the click reaches the element around it
    if (!isEnterKey(event) || !onClick) return;
    // the browser would make a click of it
    event.preventDefault();
    if (!canRun || event.currentTarget.tabIndex < 0) return;
    event.stopPropagation();
    onClick();
  };
  const classes = [
    styles.frame,
    !color && styles.changing,
    isSelected && styles.selected,
    focusVisibleEffect,
    className,
  ];
  return (
    <button
      type="button"
      {...button}
      className={classes.filter(Boolean).join(' ')}
      style={{ color, ...style }}
      onClick={run}
      onKeyDown={runByKey}
    />
  );
}
