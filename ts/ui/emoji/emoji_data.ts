/** The emoji as the picker and the composer know them. Nothing is there until the page has started. */

import english from '@emoji-mart/data/i18n/en.json';
import { init, SafeFlags, Store } from 'emoji-mart';
import { getCrowdinLocale } from '../../localization/shared';
import { getEmojiChoice, setEmojiChoice } from './choices';
import './emoji_font.css';

export interface EmojiRecord {
  id: string;
  name: string;
  keywords: string[];
  emoticons?: string[];
  /** The usual form first, then one for each skin tone. */
  skins: { native: string }[];
  /** A comma before each word by which it is found. */
  search?: string;
}

export interface EmojiDataSet {
  categories: { id: string; emojis: string[] }[];
  emojis: Record<string, EmojiRecord>;
}

interface PreparedEmojiData extends EmojiDataSet {
  /** By the emoji itself, in any skin tone. */
  ariaLabels: Record<string, string>;
  ids: Record<string, string>;
}

/** The languages that the picker speaks besides English, of those that we do. */
const TEXTS: Record<string, () => Promise<{ default: typeof english }>> = {
  ar: () => import('@emoji-mart/data/i18n/ar.json'),
  fr: () => import('@emoji-mart/data/i18n/fr.json'),
};

export let nativeEmojiData: PreparedEmojiData | undefined;
export let i18nEmojiData: typeof english | undefined;

export async function initialiseEmojiData(data: EmojiDataSet): Promise<void> {
  const loaded = await TEXTS[getCrowdinLocale()]?.();
  i18nEmojiData = loaded?.default ?? english;
  Object.assign(Store, { get: getEmojiChoice, set: setEmojiChoice });
  const flags = data.categories.find(({ id }) => id === 'flags');
  // the picker leaves flags out where the computer has no font for them, but we bring one
  SafeFlags.push(...(flags?.emojis ?? []));
  // also gives each record its search text
  await init({ data, i18n: i18nEmojiData });

  const ariaLabels: Record<string, string> = {};
  const ids: Record<string, string> = {};
  for (const { id, name, skins } of Object.values(data.emojis)) {
    for (const { native } of skins) {
      ariaLabels[native] = name;
      ids[native] = id;
    }
  }
  nativeEmojiData = Object.assign(data, { ariaLabels, ids });
}
