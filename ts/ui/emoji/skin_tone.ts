import { log } from '../../util/logger';

export enum EmojiSkinTone {
  Default = 0,
  Light = 1,
  MediumLight = 2,
  Medium = 3,
  MediumDark = 4,
  Dark = 5,
}

/** Where the picker keeps it, as a number from 1 on. */
const ENTRY = 'emoji-mart.skin';

export function getEmojiSkinTonePreferenceIndex(): EmojiSkinTone {
  try {
    const index = Number(localStorage.getItem(ENTRY)) - 1;
    return index in EmojiSkinTone ? index : EmojiSkinTone.Default;
  } catch (error) {
    log.error('the skin tone could not be read', error);
    return EmojiSkinTone.Default;
  }
}
