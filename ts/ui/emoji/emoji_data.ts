/** The emoji for the picker and the composer. `nativeEmojiData` is undefined until they are loaded. */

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
  /** The default form, then one for each skin tone. */
  skins: { native: string }[];
  /** The search words, each after a comma. */
  search?: string;
}

interface EmojiDataSet {
  categories: { id: string; emojis: string[] }[];
  emojis: Record<string, EmojiRecord>;
}

interface PreparedEmojiData extends EmojiDataSet {
  /** Maps each emoji, in every skin tone, to its name for screen readers. */
  ariaLabels: Record<string, string>;
  ids: Record<string, string>;
}

/** The picker's translations, for those of our languages that it supports besides English. */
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
  // Offer all flags. The picker would hide them if the computer has no font for them, but our own font has
  // them.
  SafeFlags.push(...(flags?.emojis ?? []));
  // `init` also adds a `search` text to each emoji.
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
