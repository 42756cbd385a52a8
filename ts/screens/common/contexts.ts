/** Contexts for the components inside a row or a message. */
import { createContext, use } from 'react';

const ConversationIdContext = createContext('');
export const ContextConversationProvider = ConversationIdContext;
export const useConvoIdFromContext = () => use(ConversationIdContext);

/** True in the panel that shows the details of a message. */
export const IsDetailMessageViewContext = createContext(false);
export const useIsDetailMessageView = () => use(IsDetailMessageViewContext);
