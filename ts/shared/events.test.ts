import { expect, test } from 'vitest';
import { listen, tell } from './events';

test('calls all listeners, even if one throws, stops listening or adds another', () => {
  const heard: string[] = [];
  const stopListening = listen('conversationRead', id => {
    heard.push(`first ${id}`);
    stopListening();
    listen('conversationRead', later => heard.push(`late ${later}`));
    throw new Error('a listener fails');
  });
  listen('conversationRead', id => heard.push(`second ${id}`));
  tell('conversationRead', 'a');
  tell('conversationRead', 'b');
  expect(heard).toEqual(['first a', 'second a', 'second b', 'late b']);
});
