/** Finds and replaces words in text fields. */

export type Word = {
  text: string;
  start: number;
  /** The text field or text node that contains the word. */
  place: HTMLInputElement | HTMLTextAreaElement | Text;
};

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' });

/**
 * Returns the words of a text with their positions. Leaves out numbers and other parts that no dictionary
 * contains.
 */
export function listWords(text: string): { text: string; start: number }[] {
  return [...segmenter.segment(text)]
    .filter(({ segment }) => /^\p{L}[\p{L}\p{M}'’]*$/u.test(segment))
    .map(({ segment, index }) => ({ text: segment, start: index }));
}

/** Returns the word at a point of the window. */
export function findWord(x: number, y: number): Word | undefined {
  const position = document.caretPositionFromPoint(x, y);
  if (!position) return undefined;
  const { offsetNode: place, offset } = position;
  if (!isField(place) && !(place instanceof Text)) return undefined;
  const found = listWords(isField(place) ? place.value : place.data).find(
    ({ text, start }) => start <= offset && offset <= start + text.length,
  );
  return found && { ...found, place };
}

/**
 * Replaces the word as if the user had typed the new one. So the change can be undone, and the page's editor
 * gets its events.
 */
export function replaceWord({ text, start, place }: Word, replacement: string): void {
  const end = start + text.length;
  const content = isField(place) ? place.value : place.data;
  if (!place.isConnected || content.slice(start, end) !== text) return;
  if (isField(place)) {
    place.focus();
    place.setSelectionRange(start, end);
  } else {
    document.getSelection()?.setBaseAndExtent(place, start, place, end);
  }
  document.execCommand('insertText', false, replacement);
}

function isField(node: Node): node is HTMLInputElement | HTMLTextAreaElement {
  return node instanceof HTMLInputElement || node instanceof HTMLTextAreaElement;
}
