import { useConversationPropsById } from '../../../store/conversations/hooks';

export type DeleteMessages = (
  messageIds: string | string[],
  /** on which file of the message the menu was opened; the whole message goes in any case */
  dataAttachmentIndex: number | null,
) => Promise<void>;

/** Asks how far the messages shall disappear. */
export function useDeleteMessagesCb(conversationId: string | undefined): DeleteMessages | null {
  const isKnown = useConversationPropsById(conversationId) !== undefined;
  if (!isKnown) return null;
  // stillToCome
  return null;
}
