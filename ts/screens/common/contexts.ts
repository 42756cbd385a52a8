/**
 * React contexts: the conversation that a context menu is for, and whether a message is shown in the panel
 * with its details.
 */
import { createContext, use } from 'react';

const ConversationIdContext = createContext('');
export const ContextConversationProvider = ConversationIdContext;
export const useConvoIdFromContext = () => use(ConversationIdContext);

/** True in the panel that shows the details of a message. */
export const IsDetailMessageViewContext = createContext(false);
export const useIsDetailMessageView = () => use(IsDetailMessageViewContext);
