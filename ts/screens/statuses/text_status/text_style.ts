/** Maps the values of a text status to styles, so that it looks the same on every device. */
import type { StatusText } from '../../../messaging/statuses/store';
import { DURATION } from '../../../util/constants';
import { countCharacters } from '../../../util/string';

export const TextStyle = {
  DEFAULT: 0,
  REGULAR: 1,
  BOLD: 2,
  SERIF: 3,
  SCRIPT: 4,
  CONDENSED: 5,
} as const;

export const COLOR_WHITE_INT = 0xff_fb_fb_fb;
export const COLOR_BLACK_INT = 0xff_00_00_00;

type Background = Pick<StatusText, 'color' | 'gradient'>;

const fallFrom = (...colors: number[]): Background => ({
  gradient: { angle: 180, colors, positions: [0, 0.33, 0.66, 1] },
});

/** The backgrounds that the composer offers. */
export const STORY_BACKGROUNDS: Background[] = [
  { color: 0xff_68_8b_d4 },
  { color: 0xff_86_87_c1 },
  { color: 0xff_b4_7f_8c },
  { color: 0xff_89_91_88 },
  { color: 0xff_53_93_83 },
  fallFrom(0xff_19_a9_fa, 0xff_70_97_d7, 0xff_d1_99_8d, 0xff_ff_c3_69),
  fallFrom(0xff_44_37_d8, 0xff_6b_70_de, 0xff_b7_74_e0, 0xff_ff_8e_8e),
  fallFrom(0xff_00_40_44, 0xff_2c_5f_45, 0xff_64_8e_52, 0xff_93_b8_64),
];

const CHAR_LIMIT_TEXT_LARGE = 50;
const CHAR_LIMIT_TEXT_MEDIUM = 200;
const FONT_SIZE_LARGE = 59;
const FONT_SIZE_MEDIUM = 42;
const FONT_SIZE_SMALL = 32;

const CHARACTERS_A_SECOND = 15;
const SHORTEST_STORY = 5 * DURATION.SECONDS;

/** The emoji font comes last, because it also contains digits. */
const FONTS: Record<number, string> = {
  [TextStyle.SERIF]: '"EB Garamond", Georgia, serif, NotoColorEmoji',
  [TextStyle.SCRIPT]:
    'Parisienne, "Brush Script MT", "Segoe Script", "Snell Roundhand", Z003, cursive, serif, NotoColorEmoji',
  [TextStyle.CONDENSED]:
    '"Barlow Condensed", "Arial Narrow", "Roboto Condensed", "Liberation Sans Narrow", sans-serif, NotoColorEmoji',
};
const USUAL_FONT = 'Inter, sans-serif, NotoColorEmoji';

/** Returns a colour as "#rrggbb". Ignores its alpha value. */
export const getHexFromNumber = (color: number): string =>
  `#${(color & 0xff_ff_ff).toString(16).padStart(6, '0')}`;

const toColor = (color: number | undefined) => getHexFromNumber(color || COLOR_WHITE_INT);

/** Returns a value for the CSS property `background`. */
export function getBackgroundColor({ color, gradient }: Background): string {
  if (!gradient) return toColor(color);
  const { angle, colors, positions } = gradient;
  const isWhole = colors.length > 0 && colors.length === positions.length;
  const stops = isWhole
    ? colors.map((stop, index) => `${toColor(stop)} ${positions[index] * 100}%`)
    : [toColor(colors[0]), toColor(colors.at(-1))];
  // A CSS gradient needs at least two colours, so return a single one as it is.
  if (stops.length === 1) return toColor(colors[0]);
  return `linear-gradient(${angle || 0}deg, ${stops.join(', ')})`;
}

/**
 * Returns the CSS for the text of a status. The font size is that of the full-size status, which is scaled
 * afterwards.
 */
export function getTextLook({ text, textStyle, textForegroundColor }: StatusText) {
  const length = countCharacters(text);
  const isLong = length >= CHAR_LIMIT_TEXT_MEDIUM;
  const shortSize = length < CHAR_LIMIT_TEXT_LARGE ? FONT_SIZE_LARGE : FONT_SIZE_MEDIUM;
  return {
    fontSize: isLong ? FONT_SIZE_SMALL : shortSize,
    textAlign: isLong ? ('left' as const) : ('center' as const),
    fontFamily: FONTS[textStyle] ?? USUAL_FONT,
    fontWeight: textStyle === TextStyle.BOLD ? 700 : 400,
    color: toColor(textForegroundColor),
  };
}

/** Returns how long a text is shown, in milliseconds. */
export function textStoryDuration(text: string): number {
  const seconds = Math.ceil(countCharacters(text) / CHARACTERS_A_SECOND);
  return SHORTEST_STORY + Math.max(0, seconds - 1) * DURATION.SECONDS;
}
