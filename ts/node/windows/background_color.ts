/** Returns the colour that a window has until its page is drawn. It is the page's background in this theme. */
export const findBackgroundColor = (theme = 'classic-light'): string =>
  theme.includes('dark') ? '#000000' : '#ffffff';
