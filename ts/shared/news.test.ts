import { expect, test } from 'vitest';
import { listen, tell } from './news';

test('everybody hears the news, whatever another listener does with it', () => {
  const heard: string[] = [];
  const stopListening = listen('messagesCleared', id => {
    heard.push(`first ${id}`);
    stopListening();
    listen('messagesCleared', later => heard.push(`late ${later}`));
    throw new Error('a listener fails');
  });
  listen('messagesCleared', id => heard.push(`second ${id}`));
  tell('messagesCleared', 'a');
  tell('messagesCleared', 'b');
  expect(heard).toEqual(['first a', 'second a', 'second b', 'late b']);
});
