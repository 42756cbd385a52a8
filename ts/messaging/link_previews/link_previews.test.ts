import { expect, test } from 'vitest';
import { LinkPreviews } from './link_previews';

test.each([
  ["See (https://example.com/a@b/it's...:c/x).", ["https://example.com/a@b/it's...:c/x"]],
  ['https://example.com/x... more text', ['https://example.com/x']],
  ['Go to www.example.ng, then example.org.', ['www.example.ng', 'example.org']],
])('finds the links of "%s"', (text, links) => {
  expect(LinkPreviews.findLinks(text)).toEqual(links);
});

test.each([
  ['https://example.com/path?q=1#part', false],
  ['https://пример.рф/', false],
  ['https://user@example.com/', true],
  ['https://localhost/', true],
  ['https://example..com/', true],
  ['https://аpple.com/', true],
  ['https://example.com/a b', true],
  ['example.com', true],
  [`https://example.com/${'a'.repeat(4077)}`, true],
])('whether %s may mislead', (link, isSneaky) => {
  expect(LinkPreviews.isLinkSneaky(link)).toBe(isSneaky);
});
