import { expect, test } from 'vitest';
import { avatarGradient, avatarInitial, javaHashCode } from './avatar_colors';
import { greeting, unreadStatus } from './greeting';

test('people without a picture have the same colours and letter on every device', () => {
  expect(javaHashCode('hello world')).toBe(1794106052);
  expect(avatarGradient('Hello World')).toBe('linear-gradient(135deg, #F16D8B, #DC2652)');
  expect(avatarGradient()).toBe('linear-gradient(135deg, #5B8DEF, #3F6AD8)');
  const smallest = 'polygenelubricants';
  expect(javaHashCode(smallest)).toBe(-(2 ** 31));
  expect(avatarGradient(smallest)).toBe('linear-gradient(135deg, #22B8CF, #0E7490)');
  expect([' ana ', '', '🦊 fox', 'ßa', undefined].map(avatarInitial)).toEqual([
    'A',
    '?',
    '🦊',
    'SS',
    '?',
  ]);
});

test('the greeting depends on the hour, and the text below it on the number of unread messages', () => {
  const hours = [4, 5, 11, 12, 16, 17, 21, 22];
  const words = hours.map(hour => greeting(hour).split(' ').slice(0, -1).join(' '));
  const [night, morning, afternoon, evening] = [
    'Up late?',
    'Good morning',
    'Good afternoon',
    'Good evening',
  ];
  expect(words).toEqual([night, morning, morning, afternoon, afternoon, evening, evening, night]);
  expect(unreadStatus(-1, 4)).toBe("You're all caught up ✨");
  expect(unreadStatus(1, 1)).toBe('1 new message');
  expect(unreadStatus(2, 0)).toBe('2 new messages');
  expect(unreadStatus(5, 3)).toBe('5 new in 3 chats');
});
