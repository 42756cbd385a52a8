/** Searches for conversations by name, and for messages by their text. */
import { createAsyncThunk } from '@reduxjs/toolkit';
import { Data } from '../../data/data';
import { tEnglish, tr } from '../../localization/locale_tools';
import { getKnownAccount } from '../../messaging/communities/blinded_ids';
import { BlockedNumberController } from '../../messaging/conversations/blocked_contacts';
import { log } from '../../util/logger';
import { toSearchableString } from '../../util/searchable_string';
import type { ReduxConversationType } from '../conversations/lookup';
import type { InboxState } from '../store';

export type SearchType = 'global' | 'create-group' | 'invite-contact-to' | 'manage-group-members';

export interface SearchTerm {
  query: string;
  /** Only "global" finds messages and blocked people. */
  searchType: SearchType;
}

const MESSAGES_FOR_EACH_LETTER = 50;
const MOST_MESSAGES = 200;

export const search = createAsyncThunk(
  'search/doSearch',
  async ({ query, searchType }: SearchTerm, { getState }) => ({
    searchResultContactsAndGroups: queryContactsAndGroups(query, getState() as InboxState, {
      excludeBlocked: searchType !== 'global',
    }),
    searchResultMessages: searchType === 'global' ? await queryMessages(query.trim()) : [],
  }),
);

export const loadSnippets = createAsyncThunk(
  'search/loadSnippets',
  async ({ query, messageIds }: { query: string; messageIds: string[] }) => {
    const words = cleanSearchTerm(query);
    // A query of only punctuation contains no words to highlight.
    return words ? Data.generateSnippetsForMessages(words, messageIds) : {};
  },
);

function queryContactsAndGroups(
  query: string,
  { conversations, user }: InboxState,
  { excludeBlocked }: { excludeBlocked: boolean },
): string[] {
  const term = simplifyName(query).trim();
  // A Zeltoline is found however the user has grouped its digits.
  const number = /^[\d ]+$/.test(term) ? term.replaceAll(' ', '') : term;
  const matches = (name: string) => name.includes(term) || name.includes(number);
  const matching = [...conversations.conversationLookup.values()]
    .filter(convo => getNames(convo).some(matches))
    // Replace blinded ids by the account id, so that each person is found only once.
    .map(({ id }) => getKnownAccount(id) ?? id);
  const found = [...new Set(matching)].filter(
    id => !excludeBlocked || !BlockedNumberController.isBlocked(id),
  );
  const ourNames = [tr('noteToSelf'), tEnglish('noteToSelf'), tr('savedMessages')];
  if (!ourNames.some(name => simplifyName(name).includes(term))) return found;
  return [user.ourNumber, ...found.filter(id => id !== user.ourNumber)];
}

const knownNames = new WeakMap<ReduxConversationType, string[]>();

/**
 * Returns the names by which a conversation is found. Caches them, because normalising thousands of names on
 * each keystroke is too slow.
 */
function getNames(convo: ReduxConversationType): string[] {
  let names = knownNames.get(convo);
  if (!names) {
    const { id, nickname, displayNameInProfile, placeholderName } = convo;
    const line = placeholderName?.replaceAll(' ', '');
    names = [id, nickname, displayNameInProfile, placeholderName, line].map(simplifyName);
    knownNames.set(convo, names);
  }
  return names;
}

/**
 * Removes accents, and punctuation such as that in "O’Neil", which the user may type in another way. Hyphens
 * become blanks: "Mary Ann" also finds "Mary-Ann".
 */
function simplifyName(name?: string): string {
  return toSearchableString(name?.replace(/[-‐‑]/g, ' ').replace(/[+,.()'’]/g, ''));
}

/**
 * Finds messages by their text. If that fails, returns an empty list, so that the found conversations are
 * still shown.
 */
async function queryMessages(query: string) {
  const limit = Math.min((query.length || 2) * MESSAGES_FOR_EACH_LETTER, MOST_MESSAGES);
  try {
    return await Data.searchMessages(query, limit);
  } catch (error) {
    log.warn('queryMessages failed with', error);
    return [];
  }
}

/**
 * Builds a query for the full-text index. It finds words that begin like the typed ones. The quotes keep "not"
 * and similar words from being parsed as operators.
 */
function cleanSearchTerm(text: string): string {
  const words = text.replace(/[!-/:-@[-`{-~]/g, ' ').match(/\S+/g) ?? [];
  return words.map(word => `"${word}"*`).join(' AND ');
}
