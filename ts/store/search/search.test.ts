import { expect, test } from 'vitest';
import { Data } from '../../data/data';
import { connectDatabase } from '../../data/testing/connect_database';
import { share } from '../../util/testing/share';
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
  dispatch(search.fulfilled(found('old') as never, '', older));
  expect(getState().search.answeredQuery).toBeUndefined();
  dispatch(search.fulfilled(found('new') as never, '', newer));
  dispatch(search.fulfilled(found('old') as never, '', older));
  expect(getState().search).toMatchObject({
    answeredQuery: 'abc',
    searchResultContactsAndGroups: ['new'],
  });

  const request = { query: 'abc', messageIds: ['new'] };
  dispatch(loadSnippets.pending('', request));
  dispatch(loadSnippets.rejected(new Error('no'), '', request));
  expect(getState().search).toMatchObject({
    requestedSnippetIds: ['new'],
    searchResultMessages: [{ snippet: 'How it begins' }],
  });

  dispatch(updateSearchTerm({ query: 'a', searchType: 'create-group' }));
  expect(getState().search).toMatchObject({
    answeredQuery: undefined,
    searchResultContactsAndGroups: [],
  });
});

test.each([
  ['near', '<<left>>near<<right>>'],
  ['Not near', '<<left>>not<<right>> <<left>>near<<right>>'],
  ["market's", "<<left>>market<<right>>'<<left>>s<<right>>"],
  ['éco', '<<left>>école<<right>>'],
])('marks the searched words "%s" in an excerpt', async (query, marked) => {
  const conversationId = `05${'ab'.repeat(32)}`;
  const body = `${'much before '.repeat(20)}and not near the market's école`;
  const message = { id: 'found', conversationId, source: conversationId, body, unread: 0 };
  await Data.saveMessages([message as never]);
  const { dispatch } = createStore();
  const snippets = await dispatch(loadSnippets({ query, messageIds: ['found'] })).unwrap();
  expect(snippets).toEqual({ found: expect.stringContaining(marked) });
});
