/** The stored preferences of the emoji picker: the skin tone, and how often each emoji was used. */
export type EmojiChoices = Record<string, unknown>;

export enum EmojiSkinTone {
  Default = 0,
  Light = 1,
  MediumLight = 2,
  Medium = 3,
  MediumDark = 4,
  Dark = 5,
}

let choices: EmojiChoices = {};
let save: (choices: EmojiChoices) => void = () => {};

/**
 * Sets the stored preferences, and the function that saves changes. Call it before the first picker opens.
 * The picker itself would use the browser's storage, which is not persistent.
 */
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

export function getEmojiSkinTonePreferenceIndex(): EmojiSkinTone {
  // The picker counts the skin tones from 1, our enum from 0.
  const index = Number(getEmojiChoice('skin')) - 1;
  return index in EmojiSkinTone ? index : EmojiSkinTone.Default;
}
