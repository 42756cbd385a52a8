/**
 * Voice notes that were neither sent nor discarded, at most one for each chat. Kept in memory, like drafts.
 */
import { listen } from '../../../../shared/events';

const notes = new Map<string, Promise<Blob> | undefined>();

export const hasOpenNote = (conversationKey: string) => notes.has(conversationKey);
export const getOpenNote = (conversationKey: string) => notes.get(conversationKey);
export const keepNote = (conversationKey: string, note?: Promise<Blob>) =>
  void notes.set(conversationKey, note);
export const closeNote = (conversationKey: string) => void notes.delete(conversationKey);

listen('chatMerged', ({ from, to }) => {
  if (notes.has(from) && !notes.has(to)) notes.set(to, notes.get(from));
});
listen('chatDeleted', closeNote);
