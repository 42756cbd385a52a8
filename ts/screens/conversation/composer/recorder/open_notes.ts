/** Voice notes that are neither sent nor discarded. They stay with their chats, as drafts do. */
import { listen } from '../../../../shared/news';

/** Undefined until the recording has begun. */
const notes = new Map<string, Promise<Blob> | undefined>();

export const hasOpenNote = (conversationKey: string) => notes.has(conversationKey);
export const getOpenNote = (conversationKey: string) => notes.get(conversationKey);
export const keepNote = (conversationKey: string, note?: Promise<Blob>) =>
  void notes.set(conversationKey, note);
export const closeNote = (conversationKey: string) => void notes.delete(conversationKey);

listen('chatDeleted', closeNote);
listen('conversationsRemoved', ids => ids.forEach(closeNote));
