import { expect, test } from 'vitest';
import { isURL } from './is_url';
import { LinkPreviews } from './link_previews';

const { findLinks, getDomain, isLinkSafeToPreview, isLinkSneaky } = LinkPreviews;

test.each([
  ['see https://zelto.test/a.', ['https://zelto.test/a']],
  ['(https://zelto.test/a)', ['https://zelto.test/a']],
  ['https://zelto.test... well', ['https://zelto.test']],
  ['https://zelto.test/a.b?c=1.2', ['https://zelto.test/a.b?c=1.2']],
  ['https://zelto.test/wait...:3?a=b#c', ['https://zelto.test/wait...:3?a=b#c']],
  ['www.example.com and example.org.', ['www.example.com', 'example.org']],
  ['no link here', []],
])('findLinks("%s") returns %o', (text, links) => {
  expect(findLinks(text)).toEqual(links);
});

test('findLinks leaves out a link at the caret, unless the caret is at the end of the text', () => {
  const link = 'https://zelto.test';
  const found = (text: string, caret: number) => findLinks(text, caret).length === 1;
  expect([0, 5, link.length].map(caret => found(link, caret))).toEqual([false, false, true]);
  const text = `see ${link} there`;
  const carets = [3, 4, 10, 4 + link.length, 5 + link.length];
  expect(carets.map(caret => found(text, caret))).toEqual([true, false, false, false, true]);
});

test.each([
  ['https://zelto.test/a?b=c#d', true],
  ['https://кошка.укр/a', true],
  ['http://zelto.test', false],
  ['zelto.test', false],
  ['https://someone@zelto.test/', false],
  ['https://localhost/', false],
  ['https://zelto..test/', false],
  ['https://zеlto.test/', false],
  ['https://xn--zlto-v4d.test/', false],
  // "xn---niq" can't be decoded.
  ['https://xn---niq.test/', false],
  ['https://zelto.test/a b', false],
  ['https://zelto.test/"', false],
  [`https://zelto.test/${'a'.repeat(4096 - 19)}`, true],
  [`https://zelto.test/${'a'.repeat(4097 - 19)}`, false],
])('isLinkSafeToPreview(%s) returns %s', (href, isSafe) => {
  expect(isLinkSafeToPreview(href)).toBe(isSafe);
  expect(isLinkSneaky(href)).toBe(!isSafe && href !== 'http://zelto.test');
});

test('getDomain returns the name of the host', () => {
  expect(getDomain('https://zelto.test:80/a')).toBe('zelto.test');
  expect(getDomain('zelto')).toBeNull();
});

test('isURL accepts only complete web addresses, without text around them', () => {
  const urls = [
    'https://zelto.test/a?b=c',
    'HTTP://someone:secret@10.1.2.3:8080',
    'ftp://localhost:21',
    'https://кошка.укр',
    'https://my-site.example',
  ];
  const others = [
    'zelto.test',
    'mailto:a@zelto.test',
    'see https://zelto.test',
    'https://zelto.test:8/',
    'https://zelto.t3st',
    'https://xn--80ak6aa92e.example',
    'https://xn--80a.xn--j1amh/',
    'http://10.1.2.255',
    'http://10.1.2.256',
    'http://224.0.0.1',
    `https://zelto.test/${'a'.repeat(2083)}`,
  ];
  expect([...urls, ...others].filter(isURL)).toEqual(urls);
});
