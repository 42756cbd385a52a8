/** The preview of the newest message, which the list shows below a conversation's name. */
import isEqual from 'lodash/isEqual.js';
import throttle from 'lodash/throttle.js';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import type { MessageModel } from '../messages/message';
import { getMessagePropStatus } from '../messages/render_props/message_props';
import { StoredMessages } from '../messages/stored_messages';
import type { ConversationModel } from './conversation';
import { perConversation } from './per_conversation';
import { ConvoHub } from './registry';

/** How many characters of the preview the list can show. */
const SHOWN_LENGTH = 40;

/** Updates the preview of a conversation. Call it after each change that may affect the newest message. */
export const updateLastMessage = perConversation(bouncyUpdateLastMessage, run =>
  throttle(run, DURATION.SECONDS),
);

/**
 * Updates the previews in the chat list that contain one of these names. Call it after people were renamed.
 */
export function updatePreviewsWith(names: string[]): void {
  for (const convo of ConvoHub.use().getConversations()) {
    const preview = convo.getLastMessage();
    if (preview && names.some(name => preview.includes(name))) updateLastMessage(convo);
  }
}

/**
 * Updates the previews in the chat list, which are stored as texts. Call it at start: the language may have
 * changed, and the newest message of a chat may have been deleted when the database was opened.
 */
export async function updateAllPreviews(): Promise<void> {
  for (const convo of ConvoHub.use().getConversations()) {
    // If leaving a conversation has failed, the list shows that instead of the newest message. Keep it.
    if (convo.getLastMessageInteraction().type) continue;
    // One after the other, to leave the database free for the user.
    await updateLastMessageNow(convo);
  }
}

/**
 * Updates the preview without the pause of `updateLastMessage`. Call it after messages were deleted: if the
 * application ended during the pause, the preview would keep their words. Never rejects.
 */
export async function updateLastMessageNow(convo: ConversationModel): Promise<void> {
  await bouncyUpdateLastMessage(convo).catch(error => {
    log.error(`updating the preview of ${convo.idForLogging()} failed:`, error);
  });
}

async function bouncyUpdateLastMessage(convo: ConversationModel): Promise<void> {
  if (!convo.id || !convo.isActive()) return;
  const [message] = await StoredMessages.getLastMessagesByConversation({
    conversationId: convo.id,
    limit: 1,
    skipTimerInit: true,
    skipMarkedAsDeleted: true,
  });
  if (!message) {
    if (!convo.getLastMessage() && !convo.getLastMessageStatus()) return;
    convo.setLastMessage(null);
    convo.setLastMessageStatus(undefined);
    await convo.commit();
    return;
  }
  const current = readPreview(convo);
  const preview = makePreview(message);
  if (isEqual(preview, current) || hasOnlyGrown(preview, current)) return;
  convo.setLastMessage(preview.text);
  convo.setLastMessageStatus(preview.status);
  const { type, interactionStatus: status } = preview;
  convo.setLastMessageInteraction(type && status ? { type, status } : null);
  await convo.commit();
}

type Preview = ReturnType<typeof readPreview>;

function readPreview(convo: ConversationModel) {
  const { type, status } = convo.getLastMessageInteraction();
  return {
    text: convo.getLastMessage() ?? '',
    status: convo.getLastMessageStatus(),
    type: type ?? null,
    interactionStatus: status ?? null,
  };
}

function makePreview(message: MessageModel): Preview {
  const text = message.getNotificationText();
  if (!text) return { text: '', status: undefined, type: null, interactionStatus: null };
  const { interactionType, interactionStatus } = message.getInteractionNotification() ?? {};
  return {
    text,
    status: getMessagePropStatus(message),
    type: interactionType ?? null,
    interactionStatus: interactionStatus ?? null,
  };
}

/**
 * Returns true if the new preview begins with the current one. This does not count as a change, because the
 * database shortens long previews.
 */
function hasOnlyGrown(
  { text, ...preview }: Preview,
  { text: currentText, ...current }: Preview,
): boolean {
  return (
    isEqual(preview, current) &&
    Math.min(text.length, currentText.length) > SHOWN_LENGTH &&
    text.startsWith(currentText)
  );
}
