import { getWaitingAttachments } from '../../../store/staged_attachments/slice';
import type { InboxState } from '../../../store/store';
import { getDraftForConversation } from './drafts';
import { hasOpenNote } from './recorder/open_notes';

/** Returns true if the chat's composer contains a text, files or a voice note. */
export const hasUnsent = (state: InboxState, conversationKey = ''): boolean =>
  getDraftForConversation(conversationKey) !== '' ||
  getWaitingAttachments(state, conversationKey).length > 0 ||
  hasOpenNote(conversationKey);
