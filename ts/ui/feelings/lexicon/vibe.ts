/** The first that fits counts. */
const VIBES: Array<[emoji: string, words: RegExp]> = [
  [
    '🎉',
    /\b(happy\s+birthday|hbd|well\s+done|we\s+did\s+it|happy\s+new\s+year)\b|\bcongrat|🎉|🥳|🎊|🎂/i,
  ],
  ['❤️', /\b((love|miss)\s+(you|u)|xoxo|my\s+love|babe|baby)\b|❤️|😍|🥰|😘|💕|💖/i],
  ['😂', /\b(lol+|lmao+|haha+|hehe+|rofl)\b|😂|🤣|😆/i],
  ['🫂', /\b(i'?m\s+sad|so\s+sad|sorry\s+for\s+your|rip)\b|\bcondolence|😢|😭|💔|🥺/i],
  ['🙏', /\b(thank\s*(you|u|s)|thx|tysm)\b|🙏/i],
];

/** What a message feels like, in one emoji. Most feel like nothing. */
export function vibeOf(text: string): string | undefined {
  return VIBES.find(([, words]) => words.test(text))?.[0];
}
