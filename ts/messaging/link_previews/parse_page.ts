/** What a page says of itself, in whatever characters it is written. */
import { parseContentType } from './headers';

export interface LinkPreviewMetadata {
  title: string;
  /** of its picture */
  imageHref: string | null;
}

/** It travels with the message, which nodes refuse when it is too long. */
const LONGEST_TITLE = 500;

const UTF_8_MARK = [0xef, 0xbb, 0xbf];
const ICON_RELATIONS = ['shortcut icon', 'icon', 'apple-touch-icon'];

/** Null for a page without a title. */
export function parsePage(
  bytes: Uint8Array,
  httpCharset: string | null,
  address: string,
): LinkPreviewMetadata | null {
  const page = parseHtmlBytes(bytes, httpCharset);
  const wholeTitle = readProperty(page, 'og:title') || page.title;
  const title = [...wholeTitle].slice(0, LONGEST_TITLE).join('');
  const image =
    readProperty(page, 'og:image') || readProperty(page, 'og:image:url') || findIcon(page);
  return title ? { title, imageHref: image ? resolve(image, address) : null } : null;
}

/** A page that nobody has told the charset of may tell it itself. */
function parseHtmlBytes(bytes: Uint8Array, httpCharset: string | null): Document {
  const hasMark = UTF_8_MARK.every((byte, index) => bytes[index] === byte);
  const told = hasMark ? new TextDecoder() : makeDecoder(httpCharset);
  const page = parseHtml(bytes, told ?? new TextDecoder());
  const declared = told ? null : makeDecoder(readDeclaredCharset(page));
  return declared ? parseHtml(bytes, declared) : page;
}

function parseHtml(bytes: Uint8Array, decoder: TextDecoder): Document {
  return new DOMParser().parseFromString(decoder.decode(bytes), 'text/html');
}

function makeDecoder(charset: string | null | undefined): TextDecoder | null {
  try {
    return charset ? new TextDecoder(charset) : null;
  } catch {
    return null;
  }
}

function readDeclaredCharset(page: Document): string | null | undefined {
  const type = page.querySelector('meta[http-equiv="content-type" i]')?.getAttribute('content');
  return (
    parseContentType(type).charset ?? page.querySelector('meta[charset]')?.getAttribute('charset')
  );
}

function readProperty(page: Document, name: string): string | undefined {
  return page.querySelector(`meta[property="${name}"]`)?.getAttribute('content')?.trim();
}

function findIcon(page: Document): string | undefined {
  return ICON_RELATIONS.map(relation =>
    page.querySelector(`link[rel="${relation}" i]`)?.getAttribute('href')?.trim(),
  ).find(Boolean);
}

function resolve(address: string, base: string): string | null {
  if (!URL.canParse(address, base)) return null;
  const url = new URL(address, base);
  url.hash = '';
  return url.href;
}
