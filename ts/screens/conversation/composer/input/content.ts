/**
 * Between a draft and the element in which it is edited. There the browser keeps an empty last line
 * open with a line-break element or with one more newline, and neither is part of the text.
 */
import { type ComposerDraft, parseDraft } from '../drafts';

const ESCAPES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

export const escapeText = (text: string) => text.replace(/[&<>]/g, sign => ESCAPES[sign]);

/** Spaces that do not break would glue words together wherever the text is shown. */
const withBreakingSpaces = (draft: ComposerDraft) => draft.replace(/&nbsp;|[\u00a0\u202f]/g, ' ');

export function readContent(element: HTMLElement): ComposerDraft {
  const html = readLines(element);
  return withBreakingSpaces(isOpenLine(element.lastChild) ? html : html.replace(/\n$/, ''));
}

const isOpenLine = (node: ChildNode | null) => node?.nodeName === 'BR';

/** An input method can put lines into elements of their own. */
function readLines(element: Element): string {
  const nodes = [...element.childNodes];
  if (isOpenLine(element.lastChild)) nodes.pop();
  return nodes
    .map((node, index) => {
      if (!(node instanceof HTMLElement)) return escapeText(node.textContent ?? '');
      if (node.dataset.userId) return node.outerHTML;
      return isOpenLine(node) ? '\n' : `${index > 0 ? '\n' : ''}${readLines(node)}`;
    })
    .join('');
}

/** Puts all lines back into the element itself. The caret keeps its place. */
export function flattenLines(element: HTMLElement, caret: Range): Range {
  if (!element.querySelector(':scope > div')) return caret;
  const before = caret.cloneRange();
  before.setStart(element, 0);
  const copy = document.createElement('div');
  copy.append(before.cloneContents());
  const index = withBreakingSpaces(readLines(copy)).length;
  writeContent(element, readContent(element));
  return findPlace(element, index);
}

export function writeContent(element: HTMLElement, draft: ComposerDraft): void {
  element.replaceChildren(...parseDraft(withBreakingSpaces(draft)).body.childNodes);
  keepLastLineOpen(element);
}

/** The place in the element that belongs to an index in its draft; never inside a mention. */
export function findPlace(element: HTMLElement, index: number): Range {
  const place = document.createRange();
  place.setStart(element, 0);
  let rest = index;
  for (const node of element.childNodes) {
    const html = node instanceof HTMLElement ? node.outerHTML : escapeText(node.textContent ?? '');
    if (rest <= 0) break;
    if (node instanceof Text && rest <= html.length) {
      // each ampersand in escaped text begins the name of one character
      place.setStart(node, html.slice(0, rest).replace(/&[a-z]*;?/g, '&').length);
    } else place.setStartAfter(node);
    rest -= html.length;
  }
  place.collapse(true);
  return place;
}

/** Before a change that is not the browser's own: what is added at the end goes before the open line. */
export function settleLastLine(element: HTMLElement): void {
  const { lastChild } = element;
  if (!(lastChild instanceof Text && lastChild.data.endsWith('\n'))) return;
  lastChild.deleteData(lastChild.length - 1, 1);
  element.append(document.createElement('br'));
}

/** After such a change. */
export function keepLastLineOpen(element: HTMLElement): void {
  const { lastChild } = element;
  if (lastChild instanceof Text && lastChild.data.endsWith('\n')) {
    element.append(document.createElement('br'));
  }
}
