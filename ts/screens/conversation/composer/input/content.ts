/**
 * Converts between a draft and the element in which it is edited. They differ in two ways:
 *
 * - The browser shows an empty last line only if a `<br>` or another newline follows, which is not part of the
 *   text.
 * - In the element, there is a `CARET_PLACE` in front of each mention.
 */
import { CARET_PLACE } from '../../../common/message_text/selected_text';
import { type ComposerDraft, parseDraft } from '../drafts';

/** The indexes in a draft at which the selection starts and ends. */
export interface SelectedPart {
  start: number;
  end: number;
}

const ESCAPES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

const readText = (node: Node) =>
  (node.textContent ?? '').replaceAll(CARET_PLACE, '').replace(/[&<>]/g, sign => ESCAPES[sign]);

/** Replaces non-breaking spaces, which would prevent line breaks between words in the sent message. */
const withBreakingSpaces = (draft: ComposerDraft) => draft.replace(/&nbsp;|[\u00a0\u202f]/g, ' ');

export function readContent(element: HTMLElement): ComposerDraft {
  const html = withBreakingSpaces(readLines(element));
  return element.lastChild?.textContent?.endsWith('\n') ? html.slice(0, -1) : html;
}

const isOpenLine = (node: ChildNode | null) => node?.nodeName === 'BR';

/** Reads all lines, including those that an input method has wrapped in elements. */
function readLines(element: Element): string {
  const nodes = [...element.childNodes];
  if (isOpenLine(element.lastChild)) nodes.pop();
  return nodes
    .map((node, index) => {
      if (!(node instanceof HTMLElement)) return readText(node);
      if (node.dataset.userId) return node.outerHTML;
      return isOpenLine(node) ? '\n' : `${index > 0 ? '\n' : ''}${readLines(node)}`;
    })
    .join('');
}

/**
 * Restores the structure that `writeContent` creates: the browser may put each line into a `<div>`, and delete a
 * mention without its `CARET_PLACE`, or the other way round. Returns the selection in the new content.
 */
export function tidyContent(element: HTMLElement, selection: Range): Range {
  element.normalize();
  for (const node of element.childNodes) if (node instanceof Text) removeLonePlaces(node);
  if ([...element.childNodes].every(isTidy)) return selection;
  const selected = readSelection(element, selection);
  writeContent(element, readContent(element));
  return findSelection(element, selected);
}

function isTidy(node: ChildNode): boolean {
  if (isMention(node)) return Boolean(node.previousSibling?.textContent?.endsWith(CARET_PLACE));
  return node.nodeName !== 'DIV';
}

/**
 * Removes each `CARET_PLACE` whose mention was deleted. Keeps the node: if the user is dragging the mention, the
 * browser is about to drop it there.
 */
function removeLonePlaces(text: Text): void {
  for (;;) {
    const index = text.data.indexOf(CARET_PLACE);
    const isNeeded = index === text.length - 1 && isMention(text.nextSibling);
    if (index < 0 || isNeeded) return;
    text.deleteData(index, 1);
  }
}

const isMention = (node: Node | null) =>
  node instanceof HTMLElement && node.dataset.userId !== undefined;

export function writeContent(element: HTMLElement, draft: ComposerDraft): void {
  const { body } = parseDraft(withBreakingSpaces(draft));
  for (const mention of body.querySelectorAll('[data-user-id]')) mention.before(CARET_PLACE);
  body.normalize();
  element.replaceChildren(...body.childNodes);
  keepLastLineOpen(element);
}

export function readSelection(element: HTMLElement, selection: Range): SelectedPart {
  const { startContainer, startOffset, endContainer, endOffset, collapsed } = selection;
  const start = readIndex(element, startContainer, startOffset);
  return { start, end: collapsed ? start : readIndex(element, endContainer, endOffset) };
}

/** Converts a position in the element to an index in the draft. */
function readIndex(element: HTMLElement, node: Node, offset: number): number {
  const before = document.createRange();
  before.setStart(element, 0);
  before.setEnd(node, offset);
  const copy = document.createElement('div');
  copy.append(before.cloneContents());
  return withBreakingSpaces(readLines(copy)).length;
}

export function findSelection(element: HTMLElement, { start, end }: SelectedPart): Range {
  const range = document.createRange();
  range.setStart(...findPlace(element, start));
  range.setEnd(...findPlace(element, end));
  return range;
}

/** Converts an index in the draft to a position in the element. The position is never inside a mention. */
function findPlace(element: HTMLElement, index: number): [node: Node, offset: number] {
  let rest = index;
  for (const [place, node] of element.childNodes.entries()) {
    const html = node instanceof HTMLElement ? node.outerHTML : readText(node);
    // `rest` counts an entity such as "&lt;" as several characters, but in the element it is only one. So
    // replace each entity by one character before counting.
    if (node instanceof Text && rest <= html.length) {
      return [node, html.slice(0, rest).replace(/&[a-z]*;?/g, '&').length];
    }
    if (rest <= 0) return [element, place];
    rest -= html.length;
  }
  return [element, element.childNodes.length];
}

/**
 * Returns the mention if the position is between it and its `CARET_PLACE`. The caret doesn't stay there, because
 * both count as one character.
 */
export function findSplitMention(node: Node | null, offset: number): ChildNode | null {
  const isSplit =
    node instanceof Text && offset > 0 && node.data.indexOf(CARET_PLACE) === offset - 1;
  return isSplit && isMention(node.nextSibling) ? node.nextSibling : null;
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
