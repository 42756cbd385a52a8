/*
 * Turns the stored skin choice into an index from 0 to 5.
 */
import { getEmojiChoice } from './choices';

export enum EmojiSkinTone {
  Default = 0,
  Light = 1,
  MediumLight = 2,
  Medium = 3,
  MediumDark = 4,
  Dark = 5,
}

export function getEmojiSkinTonePreferenceIndex(): EmojiSkinTone {
  // The picker's values start at 1.
  const index = Number(getEmojiChoice('skin')) - 1;
  // A numeric enum also has its values as keys, so -1, 6 and NaN fall back to the default.
  return index in EmojiSkinTone ? index : EmojiSkinTone.Default;
}
