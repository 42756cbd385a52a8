/**
 * Converts between a draft and the element in which it is edited. The browser shows an empty last line only
 * if a `<br>` or another newline follows, which is not part of the text.
 */
import { type ComposerDraft, parseDraft } from '../drafts';

const ESCAPES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

const escapeText = (text: string) => text.replace(/[&<>]/g, sign => ESCAPES[sign]);

/** Replaces non-breaking spaces, which would prevent line breaks between words in the sent message. */
const withBreakingSpaces = (draft: ComposerDraft) => draft.replace(/&nbsp;|[\u00a0\u202f]/g, ' ');

export function readContent(element: HTMLElement): ComposerDraft {
  const html = readLines(element);
  return withBreakingSpaces(isOpenLine(element.lastChild) ? html : html.replace(/\n$/, ''));
}

const isOpenLine = (node: ChildNode | null) => node?.nodeName === 'BR';

/** Reads all lines, including those that an input method has wrapped in elements. */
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

/**
 * The browser may put each line into a `<div>`. Removes these elements. Returns the caret's position in the
 * new content.
 */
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

/** Converts an index in the draft to a position in the element. The position is never inside a mention. */
export function findPlace(element: HTMLElement, index: number): Range {
  const place = document.createRange();
  place.setStart(element, 0);
  let rest = index;
  for (const node of element.childNodes) {
    const html = node instanceof HTMLElement ? node.outerHTML : escapeText(node.textContent ?? '');
    if (rest <= 0) break;
    if (node instanceof Text && rest <= html.length) {
      // `rest` counts an entity such as "&lt;" as several characters, but in the element it is only one. So
      // replace each entity by one character before counting.
      place.setStart(node, html.slice(0, rest).replace(/&[a-z]*;?/g, '&').length);
    } else place.setStartAfter(node);
    rest -= html.length;
  }
  place.collapse(true);
  return place;
}

/**
 * Call this before changing the content. Replaces the browser's extra newline at the end by a `<br>`, so that
 * text can be added before it.
 */
export function settleLastLine(element: HTMLElement): void {
  const { lastChild } = element;
  if (!(lastChild instanceof Text && lastChild.data.endsWith('\n'))) return;
  lastChild.deleteData(lastChild.length - 1, 1);
  element.append(document.createElement('br'));
}

/** Call this after changing the content. Adds the `<br>` that shows an empty last line. */
export function keepLastLineOpen(element: HTMLElement): void {
  const { lastChild } = element;
  if (lastChild instanceof Text && lastChild.data.endsWith('\n')) {
    element.append(document.createElement('br'));
  }
}
