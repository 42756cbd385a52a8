/** Reads the title and the picture of a page, in any charset. */
import { parseContentType } from './headers';
import { type PageTags, readTags } from './read_tags';

export interface LinkPreviewMetadata {
  title: string;
  /** The URL of the page's picture. */
  imageHref: string | null;
}

/** The title is sent with the message, whose length is limited. */
const LONGEST_TITLE = 500;

const UTF_8_MARK = [0xef, 0xbb, 0xbf];
const ICON_RELATIONS = ['shortcut icon', 'icon', 'apple-touch-icon'];

/** Returns the title and the URL of the picture, or null if the page has no title. */
export function parsePage(
  bytes: Uint8Array,
  httpCharset: string | null,
  address: string,
): LinkPreviewMetadata | null {
  const page = readBytes(bytes, httpCharset);
  const wholeTitle = readProperty(page, 'og:title') || decodeText(page.title);
  const title = [...wholeTitle].slice(0, LONGEST_TITLE).join('');
  const image =
    readProperty(page, 'og:image') || readProperty(page, 'og:image:url') || findIcon(page);
  return title ? { title, imageHref: image ? resolve(image, address) : null } : null;
}

/**
 * Decodes the page and reads its tags. If the headers don't name the charset, uses the one that the page
 * names.
 */
function readBytes(bytes: Uint8Array, httpCharset: string | null): PageTags {
  const hasMark = UTF_8_MARK.every((byte, index) => bytes[index] === byte);
  const told = hasMark ? new TextDecoder() : makeDecoder(httpCharset);
  const page = readTags((told ?? new TextDecoder()).decode(bytes));
  const declared = told ? null : makeDecoder(readDeclaredCharset(page));
  return declared ? readTags(declared.decode(bytes)) : page;
}

function makeDecoder(charset: string | null | undefined): TextDecoder | null {
  try {
    return charset ? new TextDecoder(charset) : null;
  } catch {
    return null;
  }
}

function readDeclaredCharset({ metas }: PageTags): string | null | undefined {
  const type = metas.find(meta => meta.get('http-equiv')?.toLowerCase() === 'content-type');
  return (
    parseContentType(type?.get('content')).charset ??
    metas.find(meta => meta.has('charset'))?.get('charset')
  );
}

function readProperty({ metas }: PageTags, name: string): string {
  return decodeText(metas.find(meta => meta.get('property') === name)?.get('content'));
}

function findIcon({ links }: PageTags): string | undefined {
  return ICON_RELATIONS.map(relation =>
    decodeText(links.find(link => link.get('rel')?.toLowerCase() === relation)?.get('href')),
  ).find(Boolean);
}

/** Decodes HTML entities such as "&amp;", and trims the text. */
function decodeText(text = ''): string {
  if (!text) return '';
  const title = `<title>${text.replaceAll('<', '&lt;')}`;
  return new DOMParser().parseFromString(title, 'text/html').title;
}

function resolve(address: string, base: string): string | null {
  if (!URL.canParse(address, base)) return null;
  const url = new URL(address, base);
  url.hash = '';
  return url.href;
}
