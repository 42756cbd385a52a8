/** Returns true if the page is laid out from right to left. */
export function isRtlBody(): boolean {
  return document.body.classList.contains('rtl');
}
