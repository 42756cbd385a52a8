import './fonts.css';

/** The fonts of the first screen. Other weights are loaded when they are needed. */
const FIRST_FONTS = [...[400, 500, 600, 700].map(weight => `${weight} 1em Inter`), '1em Lucide'];

/** Loads the first fonts early. Otherwise the browser would wait until a text needs them. */
export async function loadFonts(): Promise<void> {
  await Promise.allSettled(FIRST_FONTS.map(font => document.fonts.load(font)));
  // The first screen needs the emoji font for its greeting. Load it last, because it is large.
  await waitForEmoji();
}

/**
 * Waits until the emoji font has loaded. Without it, some computers show empty boxes instead of emoji. Never
 * rejects.
 */
export async function waitForEmoji(): Promise<void> {
  await document.fonts.load('1em NotoColorEmoji', '👋').catch(() => {});
}
