import './fonts.css';

/** The fonts of the first screen. Other weights are loaded when they are needed. */
const FIRST_FONTS = [...[400, 500, 600, 700].map(weight => `${weight} 1em Inter`), '1em Lucide'];

/** Loads the first fonts early. Otherwise the browser would wait until a text needs them. */
export async function loadFonts(): Promise<void> {
  const loading = FIRST_FONTS.map(font => document.fonts.load(font));
  // The emoji font comes last, because it is large.
  await Promise.allSettled([...loading, waitForEmoji()]);
}

/**
 * Waits until the emoji font has loaded. Without it, some computers show empty boxes instead of emoji. Never
 * rejects.
 */
export async function waitForEmoji(): Promise<void> {
  await document.fonts.load('1em NotoColorEmoji', '👋').catch(() => {});
}
