/*
 * Fills a real store with people and checks which of them the contact selectors list, and in what
 * order. The first test covers names, headings and declined requests, also for search results. The
 * second covers two people with the same name.
 */
import { expect, test } from 'vitest';
import type { ConversationModelProps } from '../../shared/conversation_records';
import { getSearchResultsContactOnly } from '../search/results';
import { search } from '../search/run_search';
import { updateSearchTerm } from '../search/slice';
import { createStore } from '../store';
import { getPrivateContactsPubkeys, getSortedContactsWithBreaks } from './contacts';
import { conversationsAdded } from './slice';

/**
 * Repeating one digit 64 times gives ids in the form of an account id, whose order follows the
 * digit.
 */
const build = (digit: string, fields: Partial<ConversationModelProps>) => ({
  id: `05${digit.repeat(64)}`,
  type: 'private' as const,
  isPrivate: true,
  activeAt: 1,
  ...fields,
});

test('sorts contacts by name, puts names that are missing or begin with a digit last, and leaves out people whose message request was declined', () => {
  const { dispatch, getState } = createStore();
  const people = [
    build('1', { displayNameInProfile: '7even' }),
    build('2', { displayNameInProfile: 'bob' }),
    build('3', {}),
    build('4', { displayNameInProfile: 'Zara', nickname: 'Alice' }),
    build('7', { displayNameInProfile: 'declined', priority: -1 }),
    build('8', { displayNameInProfile: 'Yemi', priority: -1, isApproved: true }),
    build('5', { displayNameInProfile: 'never wrote', activeAt: undefined }),
    { ...build('6', { displayNameInProfile: 'blinded' }), id: `15${'6'.repeat(64)}` },
  ];
  dispatch(conversationsAdded(people));
  // Headings stay as they are. People without a name appear as the start of their id, such as
  // '053' for the third one.
  const rows = getSortedContactsWithBreaks(getState()).map(row =>
    typeof row === 'string' ? row : (row.displayName ?? row.id.slice(0, 3)),
  );
  // Zara stands under A because her nickname is Alice. Yemi has the same negative priority as the
  // declined person, but is approved and so stays. Under '#', '053' comes before '7even' because
  // the id takes the place of the missing name when sorting.
  expect(rows).toEqual([
    'Note to Self',
    'A',
    'Alice',
    'B',
    'bob',
    'Y',
    'Yemi',
    '#',
    '053',
    '7even',
  ]);
  // Alice, bob, Yemi, the nameless one and 7even. Headings and Note to Self don't count.
  expect(getPrivateContactsPubkeys(getState())).toHaveLength(5);

  const ids = people.map(({ id }) => id);
  const found = { searchResultContactsAndGroups: ids, searchResultMessages: [] };
  const term = { query: 'e', searchType: 'invite-contact-to' } as const;
  dispatch(updateSearchTerm(term));
  // Dispatching the result by hand skips the search itself. It contains all the people, so leaving
  // out the declined one is up to the selector.
  dispatch(search.fulfilled(found, '', term));
  const declined = people.find(({ displayNameInProfile }) => displayNameInProfile === 'declined');
  expect(getSearchResultsContactOnly(getState())).toContain(ids[0]);
  expect(getSearchResultsContactOnly(getState())).not.toContain(declined?.id);
});

test('namesakes keep their order when one of them writes', () => {
  const { dispatch, getState } = createStore();
  const [one, other] = ['1', '2'].map(digit => build(digit, { displayNameInProfile: 'Bisi' }));
  // Each of the two in turn becomes the more recently active one, which would put them in a
  // different order if activity decided between equal names.
  for (const active of [one, other]) {
    dispatch(conversationsAdded([one, other, { ...active, activeAt: 2 }]));
    expect(getPrivateContactsPubkeys(getState())).toEqual([one.id, other.id]);
  }
});
