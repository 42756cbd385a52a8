let isFocused = false;

export function watchWindowFocus(): void {
  // a window that has the focus before its page is loaded sends no event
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
