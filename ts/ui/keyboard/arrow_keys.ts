import type { KeyboardEvent } from 'react';

const STEPS: Readonly<Record<string, number>> = {
  ArrowDown: 1,
  ArrowRight: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
};

/**
 * Moves the focus between the buttons of a list of tabs or a menu. Users expect this, because screen readers
 * announce that the arrow keys do it.
 */
export function moveFocusWithArrows(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget } = event;
  const isMirrored = /Left|Right/.test(key) && getComputedStyle(currentTarget).direction === 'rtl';
  const step = isMirrored ? -STEPS[key] : STEPS[key];
  if (!step) return;
  event.preventDefault();
  const buttons = [...currentTarget.querySelectorAll('button')];
  const next = buttons.indexOf(document.activeElement as HTMLButtonElement) + step;
  buttons.at(next % buttons.length)?.focus();
}
