import { expect, test } from 'vitest';
import type { ConversationModelProps } from '../../shared/conversation_records';
import { createStore } from '../store';
import { getPrivateContactsPubkeys, getSortedContactsWithBreaks } from './contacts';
import { conversationsAdded } from './slice';

const build = (digit: string, fields: Partial<ConversationModelProps>) => ({
  id: `05${digit.repeat(64)}`,
  type: 'private' as const,
  isPrivate: true,
  activeAt: 1,
  ...fields,
});

test('lists contacts by name, those without a letter last, and leaves out everybody else', () => {
  const { dispatch, getState } = createStore();
  const people = [
    build('1', { displayNameInProfile: '7even' }),
    build('2', { displayNameInProfile: 'bob' }),
    build('3', {}),
    build('4', { displayNameInProfile: 'Zara', nickname: 'Alice' }),
    build('5', { displayNameInProfile: 'never wrote', activeAt: undefined }),
    { ...build('6', { displayNameInProfile: 'blinded' }), id: `15${'6'.repeat(64)}` },
  ];
  dispatch(conversationsAdded(people));
  const rows = getSortedContactsWithBreaks(getState()).map(row =>
    typeof row === 'string' ? row : (row.displayName ?? row.id.slice(0, 3)),
  );
  expect(rows).toEqual(['Note to Self', 'A', 'Alice', 'B', 'bob', '#', '053', '7even']);
  expect(getPrivateContactsPubkeys(getState())).toHaveLength(4);
});
