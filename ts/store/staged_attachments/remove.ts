/*
 * Takes staged files out of the store and then frees the object URLs that showed them.
 */
import { dispatch, getState } from '../page_store';
import { removeStagedAttachmentsInConversation, type StagedAttachment } from './slice';

/** Removes files from a composer, and revokes the object URLs of their previews. */
export function removeStagedAttachments(conversationKey: string, ids: string[]): void {
  // Read before the dispatch, since the reducer drops these entries and their URLs with them.
  const staged = getState()?.stagedAttachments.stagedAttachments[conversationKey] ?? [];
  const leaving = staged.filter(one => ids.includes(one.stagedAttachmentId));
  dispatch(removeStagedAttachmentsInConversation({ conversationKey, ids }));
  // Revoked last, so that the state no longer refers to a URL when it stops working.
  for (const url of leaving.flatMap(getUrls)) URL.revokeObjectURL(url);
}

export function removeAllStagedAttachments(conversationKey: string): void {
  const staged = getState()?.stagedAttachments.stagedAttachments[conversationKey] ?? [];
  removeStagedAttachments(
    conversationKey,
    staged.map(one => one.stagedAttachmentId),
  );
}

/**
 * Drops an empty `url` and a missing `videoUrl`.
 */
const getUrls = ({ url, videoUrl }: StagedAttachment) =>
  [url, videoUrl].filter(each => each) as string[];
