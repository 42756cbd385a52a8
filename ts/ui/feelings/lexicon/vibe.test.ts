/*
 * Tests which emoji a whole message gets, including near misses.
 */
import { expect, test } from 'vitest';
import { vibeOf } from './vibe';

// Thanks lose to congratulations because the earlier entry wins. "hahaha" fails because only the
// last "a" may repeat.
test.each([
  ['🎉', ['Happy  birthday!!', 'Congratulations, and thanks', 'x🥳']],
  ['❤️', ['I love\nyou', 'miss u', 'oh 😍']],
  ['😂', ['lolll', 'hahaaa']],
  ['🫂', ["I'm sad", 'my condolences', '💔']],
  ['🙏', ['thank you', 'thankyou', 'Thanks']],
  [undefined, ['', 'ok', 'hahaha', 'glove yous', 'a lone \u2764', 'ripe']],
])('vibeOf returns %s for messages with this mood', (emoji, texts) => {
  expect(texts.map(vibeOf)).toEqual(texts.map(() => emoji));
});
