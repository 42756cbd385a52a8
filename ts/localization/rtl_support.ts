/** Reads the page's class, because only the main window is ever right to left. */
export function isRtlBody(): boolean {
  return document.body.classList.contains('rtl');
}
