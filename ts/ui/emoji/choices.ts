/** What the emoji picker remembers of its user: the skin tone, and which emoji are used how often. */
export type EmojiChoices = Record<string, unknown>;

let choices: EmojiChoices = {};
let save: (choices: EmojiChoices) => void = () => {};

/** Call it before the first picker opens. The browser itself writes nothing to the disk. */
export function keepEmojiChoices(
  stored: EmojiChoices,
  saveChoices: (choices: EmojiChoices) => void,
): void {
  choices = structuredClone(stored);
  save = saveChoices;
}

export const getEmojiChoice = (name: string) => choices[name];

export function setEmojiChoice(name: string, value: unknown): void {
  choices = { ...choices, [name]: value };
  save(structuredClone(choices));
}
