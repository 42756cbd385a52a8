/** The one in the main panel. The screens say which it is. */
let openConversationId: string | undefined;

export function setOpenConversationId(id: string | undefined): void {
  openConversationId = id;
}

export const getOpenConversationId = () => openConversationId;
