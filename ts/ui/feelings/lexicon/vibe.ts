/** Finds one emoji or one animation for a whole message. */
export type ScreenEffect = 'confetti' | 'hearts';

const CELEBRATION =
  /\b(happy\s+birthday|hbd|well\s+done|we\s+did\s+it|happy\s+new\s+year)\b|\bcongrat|🎉|🥳|🎊|🎂/i;

/** The first matching entry counts. */
const VIBES: Array<[emoji: string, words: RegExp]> = [
  ['🎉', CELEBRATION],
  ['❤️', /\b((love|miss)\s+(you|u)|xoxo|my\s+love|babe|baby)\b|❤️|😍|🥰|😘|💕|💖/i],
  ['😂', /\b(lol+|lmao+|haha+|hehe+|rofl)\b|😂|🤣|😆/i],
  ['🫂', /\b(i'?m\s+sad|so\s+sad|sorry\s+for\s+your|rip)\b|\bcondolence|😢|😭|💔|🥺/i],
  ['🙏', /\b(thank\s*(you|u|s)|thx|tysm)\b|🙏/i],
];

/** Longer texts play no animation. */
const MAX_EFFECT_LENGTH = 400;
const MORE_CELEBRATION = /\bmerry\s+christmas\b|🍾/i;
const LOVE = /\b(love|luv|miss)\s+(you|u)\b|^(❤️?|😍|🥰|😘|💕|💖|💘|💞)$/iu;

/** Returns an emoji for the mood of a message, or undefined for most messages. */
export function vibeOf(text: string): string | undefined {
  return VIBES.find(([, words]) => words.test(text))?.[0];
}

/** Returns the animation to play over the conversation, if any. */
export function effectFor(text: string): ScreenEffect | undefined {
  const trimmed = text.trim();
  if (trimmed.length > MAX_EFFECT_LENGTH) return undefined;
  if (CELEBRATION.test(trimmed) || MORE_CELEBRATION.test(trimmed)) return 'confetti';
  return LOVE.test(trimmed) ? 'hearts' : undefined;
}
