const HAS_TEXT_MENU = 'textarea, input, div, [contenteditable="true"], a';

/** Blocks the browser's context menu where there is no text. */
export function filterContextMenu(event: MouseEvent): void {
  const target = event.target as Element;
  const hasSelection = Boolean(window.getSelection()?.toString());
  if (!target.closest(HAS_TEXT_MENU) && !hasSelection) event.preventDefault();
}
