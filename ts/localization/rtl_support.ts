/** Asked of the page itself, since only the main window ever turns right-to-left. */
export function isRtlBody(): boolean {
  return document.body.classList.contains('rtl');
}
