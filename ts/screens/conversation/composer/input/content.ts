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
  const nodes = [...element.childNodes];
  const isOpenLine = (node?: ChildNode) => node?.nodeName === 'BR';
  const endsOpen = isOpenLine(nodes.at(-1));
  if (endsOpen) nodes.pop();
  const html = nodes
    .map(node => {
      if (node instanceof HTMLElement && node.dataset.userId) return node.outerHTML;
      return isOpenLine(node) ? '\n' : escapeText(node.textContent ?? '');
    })
    .join('');
  return withBreakingSpaces(endsOpen ? html : html.replace(/\n$/, ''));
}

export function writeContent(element: HTMLElement, draft: ComposerDraft): void {
  element.replaceChildren(...parseDraft(withBreakingSpaces(draft)).body.childNodes);
  keepLastLineOpen(element);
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
