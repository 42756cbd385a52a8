const HAS_TEXT_MENU = 'textarea, input, div, [contenteditable="true"], a';

/** A menu shows only where there is text to work with. */
export function filterContextMenu(event: MouseEvent): void {
  const target = event.target as Element;
  const hasSelection = Boolean(window.getSelection()?.toString());
  if (!target.closest(HAS_TEXT_MENU) && !hasSelection) event.preventDefault();
}
