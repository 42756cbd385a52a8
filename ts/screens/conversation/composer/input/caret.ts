/** Returns the text before the caret, starting after the previous mention. */
export function getTextBefore({ startContainer, startOffset }: Range): string {
  return startContainer instanceof Text ? startContainer.data.slice(0, startOffset) : '';
}

/** Returns the position of the caret in the window. */
export function getCaretRect(caret: Range): DOMRect {
  const start = caret.cloneRange();
  start.collapse(true);
  const [rect] = start.getClientRects();
  if (rect) return rect;
  // An empty line has no rectangle, so measure a temporary character.
  const probe = new Text('\u200b');
  start.insertNode(probe);
  start.selectNode(probe);
  const box = start.getBoundingClientRect();
  probe.remove();
  return box;
}

export function findEnd(element: HTMLElement): Range {
  const range = document.createRange();
  range.selectNodeContents(element);
  // A `<br>` at the end only keeps an empty last line visible, and is not part of the text.
  if (element.lastChild?.nodeName === 'BR') range.setEndBefore(element.lastChild);
  range.collapse(false);
  return range;
}

export function toRange(place: StaticRange): Range {
  const range = document.createRange();
  range.setStart(place.startContainer, place.startOffset);
  range.setEnd(place.endContainer, place.endOffset);
  return range;
}
