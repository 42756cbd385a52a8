/*
 * Checks where an "@" opens a search for people, and which typed texts then find a member by name
 * or id.
 */
import { expect, test } from 'vitest';
import { findResults, findSearch } from './search';

test.each(['@ade', 'and @ade', 'lunch?\n@ade', '(@ade', '"@ade', '“@ade', 'hi,@ade', 'لـ@ade'])(
  '%j starts a mention',
  text => {
    expect(findSearch(text)).toEqual({ prefix: '@', content: 'ade' });
  },
);

test.each(['write to info@ade', 'ade@', 'a.b+c_1@ade', '@ade@bola'])(
  '%j starts no mention',
  text => {
    expect(findSearch(text)).toBeNull();
  },
);

test('after "@", finds people by name, and by account id only if several of its digits were typed', () => {
  const ade = { id: `05${'ab'.repeat(32)}`, display: 'Ade', names: ['ade'] };
  // Empty content, as after a lone "@", is part of each name. "05aba" has the five characters an
  // id search needs, but "05" has two.
  const isOffered = (text: string) => findResults(findSearch(text)!, [ade]).length > 0;
  const texts = ['@', '@A', 'with @05aba', 'see you @05', '@Bola'];
  expect(texts.filter(isOffered)).toEqual(['@', '@A', 'with @05aba']);
});
