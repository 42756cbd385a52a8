import type { ComponentProps, KeyboardEvent, MouseEvent } from 'react';
import { isEnterKey } from '../keyboard/key_predicates';
import styles from './icon_button.module.css';

export interface IconButtonFrameProps extends Omit<ComponentProps<'button'>, 'onClick'> {
  /** A fixed colour for the icon. It does not change on hover or selection. */
  color?: string;
  isSelected?: boolean;
  /** A class of `focus_visible.ts`, which defines how the button shows keyboard focus. */
  focusVisibleEffect?: string;
  /** `event` is undefined if Enter was pressed. */
  onClick?: (event?: MouseEvent<HTMLButtonElement>) => void;
}

/** The frame of every icon button. Events that it handles do not reach the elements around it. */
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
    // If there is no `onClick`, the element around the button handles the key press.
    if (!isEnterKey(event) || !onClick) return;
    // Keep the browser from also sending a click for this key press.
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
