/** What the page itself has seen of the focus: nothing until the window gets or loses it. */
let isFocused = false;

export function watchWindowFocus(): void {
  window.addEventListener('focus', () => {
    isFocused = true;
  });
  window.addEventListener('blur', () => {
    isFocused = false;
  });
}

export function isWindowFocused(): boolean {
  return isFocused;
}
