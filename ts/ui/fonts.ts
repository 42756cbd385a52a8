import './fonts.css';

/** What the first screen shows at once; other weights come when they are needed. */
const FIRST_FONTS = ['400 1em Inter', '500 1em Inter', '700 1em Inter', '1em Lucide'];

/** Otherwise each would only be fetched once its first text is laid out. */
export async function loadFonts(): Promise<void> {
  await Promise.allSettled(FIRST_FONTS.map(font => document.fonts.load(font)));
  // large, and greeted with on nearly every screen
  await waitForEmoji();
}

/** Where the computer has none of its own, there are empty boxes until then. Never fails. */
export async function waitForEmoji(): Promise<void> {
  await document.fonts.load('1em NotoColorEmoji', '👋').catch(() => {});
}
