import './fonts.css';

/** What the first screen shows; other weights and the emoji come when they are needed. */
const FIRST_FONTS = ['400 1em Inter', '500 1em Inter', '700 1em Inter', '1em Lucide'];

/** Otherwise each would only be fetched once its first text is laid out. */
export function loadFonts(): void {
  for (const font of FIRST_FONTS) void document.fonts.load(font).catch(() => {});
}
