import { isEnterKey } from '../keyboard/key_predicates';

/**
 * Ignores Enter while it is held down, except in fields with several lines. Otherwise the key would also press
 * what appears after the first press, such as the next question, or the button that opens the dialog again.
 */
export function ignoreHeldEnter(): void {
  const ignore = (event: KeyboardEvent) => {
    // The field may be inside a web component.
    const field = event.composedPath()[0];
    const hasLines =
      field instanceof HTMLTextAreaElement ||
      (field instanceof HTMLElement && field.isContentEditable);
    if (!event.repeat || !isEnterKey(event) || hasLines) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener('keydown', ignore, { capture: true });
}
