import { publishMention } from '../../../messaging/messages/texts/mentions';

/**
 * An invisible character in front of each mention in the composer. Without it, the browser couldn't put the
 * caret between a newline and a mention.
 */
export const CARET_PLACE = '\u2063';

/**
 * Returns the selected text for the clipboard. It may be pasted anywhere, so mentioned people have their own
 * names instead of our nicknames.
 */
export function readSelectedText(): string {
  let read = '';
  let rest = String(getSelection() ?? '');
  for (const mention of findSelectedMentions()) {
    const shown = mention.textContent ?? '';
    const index = rest.indexOf(shown);
    if (index < 0) continue;
    read += rest.slice(0, index) + publishMention(mention.dataset.userId!);
    rest = rest.slice(index + shown.length);
  }
  return (read + rest).replaceAll(CARET_PLACE, '');
}

/** The last selected text with mentions: as the user saw it, and as others may read it. */
let lastSelected = { shown: '', published: '' };

/**
 * Call this when the selection changes. On Linux, a middle click pastes the text that was selected last. No event
 * lets us replace that text before it is pasted.
 */
export function noteSelectedText(): void {
  if (getSelection()?.isCollapsed || findSelectedMentions().length === 0) return;
  lastSelected = { shown: String(getSelection()), published: readSelectedText() };
}

/** Returns the text to insert when the user pastes. Replaces our nicknames if the text was selected here. */
export const publishPastedText = (text: string): string =>
  text === lastSelected.shown ? lastSelected.published : text;

/** Returns true if exactly one mention is selected. The browser does that when the user clicks on it. */
export function isOnlyMentionSelected(): boolean {
  const [mention, ...others] = findSelectedMentions();
  return others.length === 0 && mention?.textContent === String(getSelection()).trim();
}

/** Copies the plain text only, because the markup contains the account ids of mentioned people. */
export function copySelectedText(event: Pick<ClipboardEvent, 'clipboardData' | 'preventDefault'>) {
  event.preventDefault();
  const text = readSelectedText();
  if (text) event.clipboardData?.setData('text/plain', text);
}

/** Like `copySelectedText`, when the user drags the selected text to another place. */
export function dragSelectedText({ target, dataTransfer }: DragEvent): void {
  if (!(target instanceof Text)) return;
  dataTransfer?.clearData();
  dataTransfer?.setData('text/plain', readSelectedText());
}

function findSelectedMentions(): HTMLElement[] {
  const selection = getSelection();
  if (!selection?.rangeCount) return [];
  const range = selection.getRangeAt(0);
  const mentions = document.querySelectorAll<HTMLElement>('[data-user-id]');
  return [...mentions].filter(mention => range.intersectsNode(mention));
}
