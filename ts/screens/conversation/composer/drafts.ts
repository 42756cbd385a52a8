/**
 * The drafts of all chats. They are kept in memory until the window is closed, and never stored on the disk.
 */
import { useSyncExternalStore } from 'react';
import { listen } from '../../../shared/events';
import { createSharedState } from '../../../ui/shared_state';

/**
 * The HTML of the text field: escaped text with newline characters, and mentions. A mention is a span with
 * the account id in `data-user-id`.
 */
export type ComposerDraft = string;

/** The drafts of a page that is being reloaded. The browser keeps this item in memory, for this window only. */
const RELOADED_ITEM = 'drafts';

const drafts = createSharedState<ReadonlyMap<string, ComposerDraft>>(takeReloaded());
window.addEventListener('pagehide', () =>
  sessionStorage.setItem(RELOADED_ITEM, JSON.stringify([...drafts.get()])),
);

function takeReloaded(): ReadonlyMap<string, ComposerDraft> {
  const item = sessionStorage.getItem(RELOADED_ITEM) ?? '[]';
  sessionStorage.removeItem(RELOADED_ITEM);
  return new Map(JSON.parse(item));
}

export const getDraftForConversation = (conversationKey: string | undefined): ComposerDraft =>
  drafts.get().get(conversationKey ?? '') ?? '';

export function updateDraftForConversation({
  conversationKey,
  draft,
}: {
  conversationKey: string;
  draft: ComposerDraft;
}): void {
  drafts.set(new Map(drafts.get()).set(conversationKey, draft));
}

listen('chatMerged', ({ from, to }) => {
  const written = [to, from].map(getDraftForConversation).filter(Boolean);
  updateDraftForConversation({ conversationKey: to, draft: written.join('\n') });
});
listen('chatDeleted', conversationKey =>
  updateDraftForConversation({ conversationKey, draft: '' }),
);

export const useDraft = (conversationKey: string | undefined): ComposerDraft =>
  useSyncExternalStore(drafts.subscribe, () => getDraftForConversation(conversationKey));

/** Returns the text to send. */
export const getSendableTextFromDraft = (draft: ComposerDraft): string =>
  getUntrimmedText(draft).trim();

/** Returns the text with its surrounding blanks. A mention becomes "@" and the account id. */
export function getUntrimmedText(draft: ComposerDraft): string {
  const { body } = parseDraft(draft);
  for (const mention of body.querySelectorAll<HTMLElement>('[data-user-id]')) {
    if (mention.dataset.userId) mention.textContent = `@${mention.dataset.userId}`;
  }
  return body.textContent ?? '';
}

export const parseDraft = (draft: ComposerDraft): Document =>
  new DOMParser().parseFromString(`<body>${draft}`, 'text/html');
