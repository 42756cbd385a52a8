import { expect, test } from 'vitest';
import { createStore } from '../store';
import { loadSnippets, search } from './run_search';
import { type MessageResultProps, updateSearchTerm } from './slice';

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
