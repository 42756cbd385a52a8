import { LinkifyIt } from 'linkify-it';
import punycode from 'punycode/';

const MAX_HREF_LENGTH = 2 ** 12;
const MAX_HOST_LENGTH = 2 ** 11;
const INVALID_URI_CHARACTER = /[^A-Za-z0-9%:/?#[\]@!$&'()*+,;=\-._~]/;

const detector = new LinkifyIt({ fuzzyLink: true, urlAuth: true });

/** A link in a text: its position, how it is written, and its URL. */
export interface LinkMatch {
  index: number;
  lastIndex: number;
  text: string;
  url: string;
}

export const LinkPreviews = {
  matchLinks,
  findLinks,
  getDomain,
  isLinkSneaky,
  isLinkSafeToPreview,
};

/**
 * Returns the links as they are written. With `caretLocation`, leaves out a link that is still being typed.
 */
function findLinks(text: string, caretLocation?: number): string[] {
  return matchLinks(text)
    .filter(({ index, lastIndex }) => {
      if (typeof caretLocation !== 'number') return true;
      const isAtEnd = lastIndex === text.length && caretLocation === text.length;
      return isAtEnd || caretLocation < index || caretLocation > lastIndex;
    })
    .map(({ text: link }) => link);
}

function getDomain(href: string): string | null {
  return URL.canParse(href) ? new URL(href).hostname : null;
}

function isLinkSafeToPreview(href: string): boolean {
  return URL.canParse(href) && new URL(href).protocol === 'https:' && !isLinkSneaky(href);
}

function matchLinks(text: string): LinkMatch[] {
  return (detector.match(text) ?? []).map(({ index, lastIndex, schema, text: link, url }) => {
    return { index, lastIndex, text: link, url: schema ? url : `https://${link}` };
  });
}

/** Returns true if the reader may mistake the link for one to another website. */
function isLinkSneaky(href: string): boolean {
  if (href.length > MAX_HREF_LENGTH || !URL.canParse(href)) return true;
  const { protocol, username, hostname } = new URL(href);
  if (username || !hostname || hostname.length > MAX_HOST_LENGTH || hostname.includes('%')) {
    return true;
  }
  const labels = hostname.split('.');
  if (labels.length < 2 || labels.includes('')) return true;
  if (mixesAlphabets(hostname)) return true;
  const startOfPath = href.indexOf('/', protocol.length + 4);
  return startOfPath >= 0 && INVALID_URI_CHARACTER.test(href.slice(startOfPath));
}

/** Returns true if the name mixes ASCII characters with others, or if it can't be decoded. */
function mixesAlphabets(hostname: string): boolean {
  try {
    const letters = punycode.toUnicode(hostname).replaceAll('.', '');
    return /[ -\u007f]/.test(letters) && /[^ -\u007f]/.test(letters);
  } catch {
    return true;
  }
}
