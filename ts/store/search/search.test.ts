/*
 * Checks the search from the typed text to its results. The first test feeds hand-made actions to
 * the store and reads back how the slice treats late answers, failed excerpts and a change of
 * search field. The second saves a message and has the database mark the words in its excerpt. The
 * third runs the real search over the names of two conversations. Each test creates its own store,
 * so no search state passes between them.
 */
import { expect, test } from 'vitest';
import { Data } from '../../data/data';
import { connectDatabase } from '../../data/testing/connect_database';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { share } from '../../util/testing/share';
import { conversationsAdded } from '../conversations/slice';
import { createStore } from '../store';
import { loadSnippets, search } from './run_search';
import { type MessageResultProps, updateSearchTerm } from './slice';

share(connectDatabase, 'remove');

const found = (id: string) => ({
  searchResultContactsAndGroups: [id],
  searchResultMessages: [{ id, body: 'How it begins', snippet: null } as MessageResultProps],
});

test('ignores the results of an older search, and shows the beginning of a message whose excerpt could not be loaded', () => {
  const { dispatch, getState } = createStore();
  const older = { query: 'ab', searchType: 'global' } as const;
  const newer = { ...older, query: 'abc' };
  dispatch(updateSearchTerm(newer));
  // The state already holds "abc", so this answer to "ab" is dropped and no search counts as
  // answered.
  dispatch(search.fulfilled(found('old') as never, '', older));
  expect(getState().search.answeredQuery).toBeUndefined();
  dispatch(search.fulfilled(found('new') as never, '', newer));
  // The older answer now comes last, and must not replace the newer results either.
  dispatch(search.fulfilled(found('old') as never, '', older));
  expect(getState().search).toMatchObject({
    answeredQuery: 'abc',
    searchResultContactsAndGroups: ['new'],
  });

  const request = { query: 'abc', messageIds: ['new'] };
  dispatch(loadSnippets.pending('', request));
  // The id stays in `requestedSnippetIds` after the failure. The body is shorter than the limit of
  // 100 characters, so the whole of it becomes the snippet.
  dispatch(loadSnippets.rejected(new Error('no'), '', request));
  expect(getState().search).toMatchObject({
    requestedSnippetIds: ['new'],
    searchResultMessages: [{ snippet: 'How it begins' }],
  });

  // Another search type resets the results at once. With the same type, they would stay until the
  // next answer.
  dispatch(updateSearchTerm({ query: 'a', searchType: 'create-group' }));
  expect(getState().search).toMatchObject({
    answeredQuery: undefined,
    searchResultContactsAndGroups: [],
  });
});

// Each word matches by its beginning, so "éco" marks "école". The apostrophe becomes a blank:
// "market's" is searched as "market" and "s", which are marked separately.
test.each([
  ['near', '<<left>>near<<right>>'],
  ['Not near', '<<left>>not<<right>> <<left>>near<<right>>'],
  ["market's", "<<left>>market<<right>>'<<left>>s<<right>>"],
  ['éco', '<<left>>école<<right>>'],
])('marks the searched words "%s" in an excerpt', async (query, marked) => {
  const conversationId = `05${'ab'.repeat(32)}`;
  // The filler puts 240 characters before the searched words, so an excerpt that merely showed the
  // start of the text would not contain them.
  const body = `${'much before '.repeat(20)}and not near the market's école`;
  const message = { id: 'found', conversationId, source: conversationId, body, unread: 0 };
  await Data.saveMessages([message as never]);
  const { dispatch } = createStore();
  const snippets = await dispatch(loadSnippets({ query, messageIds: ['found'] })).unwrap();
  expect(snippets).toEqual({ found: expect.stringContaining(marked) });
});

// Query and names are simplified alike before they are compared. For example, "0901-234-5678"
// becomes "0901 234 5678" and then, as it has only digits and blanks, "09012345678". This is found
// in the placeholder name once its blanks are removed as well.
test.each([
  ['mary-ann', { displayNameInProfile: 'Mary-Ann (work)' }],
  ['mary ann', { displayNameInProfile: 'Mary-Ann (work)' }],
  ['mary-ann', { displayNameInProfile: 'Mary Ann' }],
  ['Mary-Ann (w', { displayNameInProfile: 'Mary-Ann (work)' }],
  ["o'neil", { displayNameInProfile: 'O’Neil' }],
  ['j.j.', { displayNameInProfile: 'Obi', nickname: 'J.J.' }],
  ['zeltoline 09 0', { placeholderName: 'Zeltoline 09 012 345 678' }],
  ['0901234', { placeholderName: 'Zeltoline 09 012 345 678' }],
  ['0901-234-5678', { placeholderName: 'Zeltoline 09 012 345 678' }],
  ['0901 234 5678', { placeholderName: 'Zeltoline 09 012 345 678' }],
])('the search text "%s" finds %o', async (query, names) => {
  const { dispatch } = createStore();
  const convo = { type: ConversationTypeEnum.PRIVATE, activeAt: 1, isPrivate: true };
  dispatch(
    conversationsAdded([
      { ...convo, id: 'found', ...names },
      { ...convo, id: 'other' },
    ]),
  );
  // The array must match in full, so the test also fails if the nameless conversation "other" is
  // found.
  expect(await dispatch(search({ query, searchType: 'create-group' })).unwrap()).toMatchObject({
    searchResultContactsAndGroups: ['found'],
  });
});
