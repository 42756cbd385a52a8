/** What a row or a message tells everything that is drawn inside it. */
import { createContext, use } from 'react';

const ConversationIdContext = createContext('');
export const ContextConversationProvider = ConversationIdContext;
export const useConvoIdFromContext = () => use(ConversationIdContext);

/** True in the panel that shows all about one message. */
export const IsDetailMessageViewContext = createContext(false);
export const useIsDetailMessageView = () => use(IsDetailMessageViewContext);
