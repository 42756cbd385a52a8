/** Finds the elements of messages in the page. */
export const messageContainerDomID = 'messages-container';
export const MESSAGE_CLASS = 'readable-message';

/** Selects the dates above the first messages of each day. */
export const DATES = '[id^="date-break-"]';

const PREFIX = 'msg-';

/** The element in which effects for the whole conversation are played. */
export function messagesArea(): HTMLElement | null {
  return document.getElementById(messageContainerDomID);
}

export function getMessageElementId(messageId: string): string {
  return PREFIX + messageId;
}

export function getMessageId(element: Element): string {
  return element.id.slice(PREFIX.length);
}

export function findMessageElement(messageId: string): HTMLElement | null {
  return document.getElementById(getMessageElementId(messageId));
}

/** Returns a live collection, from the oldest message to the newest. */
export function getMessageElements(container: HTMLElement): HTMLCollectionOf<HTMLElement> {
  return container.getElementsByClassName(MESSAGE_CLASS) as HTMLCollectionOf<HTMLElement>;
}

/**
 * Returns the index of the last element that begins above `line`, a vertical position in the window. Returns
 * -1 if there is none.
 */
export function findLastAbove(elements: HTMLCollectionOf<HTMLElement>, line: number): number {
  let [first, end] = [0, elements.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if (elements[middle].getBoundingClientRect().top < line) first = middle + 1;
    else end = middle;
  }
  return first - 1;
}
