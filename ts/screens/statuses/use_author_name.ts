import { useConversationUsernameWithFallback } from '../../store/conversations/hooks';

export const useAuthorName = (id: string): string =>
  useConversationUsernameWithFallback(true, id) || 'Zelto App user';
