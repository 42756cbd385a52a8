/** Where the messages stand in the page. Others look for the ids too. */
export const messageContainerDomID = 'messages-container';
export const MESSAGE_CLASS = 'readable-message';

const PREFIX = 'msg-';

/** Where effects of the whole conversation are played. */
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

/** From the oldest to the newest. The browser keeps the list up to date. */
export function getMessageElements(container: HTMLElement): HTMLCollectionOf<HTMLElement> {
  return container.getElementsByClassName(MESSAGE_CLASS) as HTMLCollectionOf<HTMLElement>;
}

/** The index of the last one that begins above the line, or -1. */
export function findLastAbove(elements: HTMLCollectionOf<HTMLElement>, line: number): number {
  let [first, end] = [0, elements.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if (elements[middle].getBoundingClientRect().top < line) first = middle + 1;
    else end = middle;
  }
  return first - 1;
}
