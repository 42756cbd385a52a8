/** Back to the start of the line, or to the mention before it. */
export function getTextBefore({ startContainer, startOffset }: Range): string {
  return startContainer instanceof Text ? startContainer.data.slice(0, startOffset) : '';
}

/** On the screen. */
export function getCaretRect(caret: Range): DOMRect {
  const start = caret.cloneRange();
  start.collapse(true);
  const [rect] = start.getClientRects();
  if (rect) return rect;
  // an empty line has no box of its own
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
  // an element that keeps the last line open comes after the text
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
