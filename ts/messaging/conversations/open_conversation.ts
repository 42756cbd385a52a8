/** The conversation in the main panel. Set by the screens. */
let openConversationId: string | undefined;

export function setOpenConversationId(id: string | undefined): void {
  openConversationId = id;
}

export const getOpenConversationId = () => openConversationId;
