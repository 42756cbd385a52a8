let isFocused = false;

export function watchWindowFocus(): void {
  // Read the focus now, because there is no event if the window had the focus before the page loaded.
  isFocused = document.hasFocus();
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
