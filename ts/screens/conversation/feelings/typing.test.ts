/*
 * Checks the three steps from a draft to its feelings: plain text, the emoji for the latest
 * keystroke, and the outline colour.
 */
import { expect, test } from 'vitest';
import { draftText, findTypedFeeling, moodOutline } from './typing';

test('draftText returns the text of a draft without its markup', () => {
  expect(draftText('a&nbsp;<span data-user-id="05">@Bo</span><BR />c &amp;lt; &quot;')).toBe(
    'a @Bo\nc &lt; &quot;',
  );
});

// "happ" gives nothing because a letter may continue the word. From an empty draft, "happy " adds
// six characters, more than the two that count as typed.
test.each([
  ['so happy', 'so happy ', '😊'],
  ['hi', 'hi😂', '😂'],
  ['hello', 'hello!', '👋'],
  ['I love you', 'I love you\n', '❤️'],
  ['hap', 'happ', undefined],
  ['happy ', 'happy', undefined],
  ['happy day', 'happy day ', undefined],
  ['', 'happy ', undefined],
])('when typing changes the draft from %j to %j, the emoji to animate is %s', (old, now, emoji) => {
  expect(findTypedFeeling(old, now)).toBe(emoji);
});

test('the outline of the message field is transparent until the draft expresses a feeling', () => {
  expect(moodOutline(' ')).toBe('transparent');
  expect(moodOutline('thanks, love you')).toContain('#34C759 85%');
});
