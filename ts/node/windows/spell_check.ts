/** Spell checking, and the context menu for text. */

import { listSpellCheckerLanguages, type MenuItem, type TextContext } from '../../../runtime';
import { tr } from '../../localization/locale_tools';
import { log } from '../../util/logger';
import { isSpellCheckOn } from '../database/stored_settings';
import type { AppWindow } from '../runtime';
import { getUserLocale } from '../settings/user_locale';

const SEPARATOR: MenuItem = { type: 'separator' };

/**
 * Adds the text menu first, so that it does not depend on the list of languages. The spell checker
 * gets an empty list if the user has turned it off, or if no available language fits.
 */
export async function setup(window: AppWindow): Promise<void> {
  addTextMenu(window);
  const available = await listSpellCheckerLanguages();
  const userLocale = getUserLocale();
  const languages = chooseLanguages(userLocale, available);
  log.info(`spellcheck: user locale: ${userLocale}`);
  log.info('spellcheck: available spellchecker languages:', available);
  log.info('spellcheck: setting languages to:', languages);
  window.setSpellChecker(isSpellCheckOn() ? languages : []);
}

/** Shows a menu with entries such as "Paste" when the user right-clicks on text or on a text field. */
export function addTextMenu(window: AppWindow): void {
  window.on('contextMenu', context => {
    const items = createTextMenu(context, word => window.replaceMisspelling(word));
    // No entries means no menu, for example on a page's text when nothing can be copied.
    if (items.length > 0) void window.popUpMenu(items, context);
  });
}

/**
 * Returns at most one language, preferably for the user's region, because spelling differs between regions.
 */
function chooseLanguages(userLocale: string, available: string[]): string[] {
  // 'de_AT.UTF-8' becomes 'de-AT', and the candidates are 'de-AT' and 'de'. If only 'de' and
  // 'en-US' are available, the result is 'de'. For 'en_GB' it would be empty, because another
  // region's language is not a candidate.
  const tag = userLocale.split('.')[0].replaceAll('_', '-');
  const candidates = [tag, tag.split('-')[0]];
  log.info('spellcheck: userLocales:', candidates);
  // Filtering the candidates, not the available languages, keeps the region's language first.
  return candidates.filter(language => available.includes(language)).slice(0, 1);
}

/**
 * Builds the menu from what is possible at this place. Entries that cannot be used are left out,
 * not greyed out.
 */
function createTextMenu(
  context: TextContext,
  replaceMisspelling: (word: string) => void,
): MenuItem[] {
  const { isEditable, canUndo, canRedo, canCopy } = context;
  if (!isEditable && !canCopy) return [];
  // The separator after undo and redo needs at least one of them, or it would stand alone.
  return [
    ...listSuggestions(context, replaceMisspelling),
    ...(isEditable && canUndo ? [item('undo', tr('undo'))] : []),
    ...(isEditable && canRedo ? [item('redo', tr('redo'))] : []),
    ...(isEditable && (canUndo || canRedo) ? [SEPARATOR] : []),
    ...(isEditable && context.canCut ? [item('cut', tr('cut'))] : []),
    ...(canCopy ? [item('copy', tr('copy'))] : []),
    ...(context.canPaste ? [item('paste', tr('paste'))] : []),
    ...(isEditable && context.canSelectAll ? [item('selectall', tr('selectAll'))] : []),
  ];
}

/**
 * Returns the suggestions with a separator after them, or nothing if the word is spelled
 * correctly. Without suggestions, a disabled entry says so.
 */
function listSuggestions(
  { misspelledWord, suggestions }: TextContext,
  replaceMisspelling: (word: string) => void,
): MenuItem[] {
  if (!misspelledWord) return [];
  if (suggestions.length === 0)
    return [{ label: tr('noSuggestions'), isEnabled: false }, SEPARATOR];
  const items = suggestions.map(word => ({ label: word, action: () => replaceMisspelling(word) }));
  return [...items, SEPARATOR];
}

/**
 * Accepts just the roles for editing text, so a wrong one fails in the type check.
 */
function item(
  role: 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectall',
  label: string,
): MenuItem {
  return { role, label };
}
