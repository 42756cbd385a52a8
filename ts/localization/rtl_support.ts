/**
 * Returns true if the page is right to left. Reads its class, because only the main window is ever right to
 * left.
 */
export function isRtlBody(): boolean {
  return document.body.classList.contains('rtl');
}
