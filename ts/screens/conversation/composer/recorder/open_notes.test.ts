/*
 * Checks that a merge hands the same promise to the remaining chat, and that deleting the old chat
 * afterwards removes only the old entry.
 */
import { expect, test } from 'vitest';
import { tell } from '../../../../shared/events';
import { getOpenNote, keepNote } from './open_notes';

test('keeps an unsent voice note when two chats with the same person are merged', async () => {
  const note = Promise.resolve(new Blob(['hum']));
  keepNote('member', note);
  tell('chatMerged', { from: 'member', to: 'account' });
  tell('chatDeleted', 'member');
  expect(getOpenNote('account')).toBe(note);
  expect(getOpenNote('member')).toBeUndefined();
});
