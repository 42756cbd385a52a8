/** Where a message stands in the page. Others look for these names too. */
export const messageContainerDomID = 'messages-container';

export function getMessageElementId(messageId: string): string {
  return `msg-${messageId}`;
}

export function findMessageElement(messageId: string): HTMLElement | null {
  return document.getElementById(getMessageElementId(messageId));
}
