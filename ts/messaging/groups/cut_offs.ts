/** An admin can clear a group up to a certain time. The devices of all members then delete older messages. */
import type { GroupInfo } from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { removeMessagesSentBefore } from '../conversations/remove_message';
import { destroyMessagesAndUpdateRedux } from '../disappearing/destroy_messages';
import { StoredMessages } from '../messages/stored_messages';

/** The times, in seconds, that were applied since the start. Avoids deleting again after every poll. */
const lastAppliedRemoveMsgSentBeforeSeconds = new Map<GroupPubkeyType, number>();
const lastAppliedRemoveAttachmentSentBeforeSeconds = new Map<GroupPubkeyType, number>();

const unconfirmed = new Set<GroupPubkeyType>();

/**
 * Runs `push`, which publishes a new time for clearing the group. Until it has ended, this device deletes no
 * messages of the group, because the new time is taken back if the push fails.
 */
export async function holdCutOffs<T>(groupPk: GroupPubkeyType, push: () => Promise<T>): Promise<T> {
  unconfirmed.add(groupPk);
  try {
    return await push();
  } finally {
    unconfirmed.delete(groupPk);
  }
}

export async function applyCutOffs(
  groupPk: GroupPubkeyType,
  { deleteBeforeSeconds, deleteAttachBeforeSeconds }: GroupInfo,
): Promise<void> {
  if (unconfirmed.has(groupPk)) return;
  if (isNew(deleteBeforeSeconds, lastAppliedRemoveMsgSentBeforeSeconds.get(groupPk))) {
    await removeMessagesSentBefore(groupPk, deleteBeforeSeconds);
    lastAppliedRemoveMsgSentBeforeSeconds.set(groupPk, deleteBeforeSeconds);
  }
  if (isNew(deleteAttachBeforeSeconds, lastAppliedRemoveAttachmentSentBeforeSeconds.get(groupPk))) {
    await removeAttachments(groupPk, deleteAttachBeforeSeconds);
    lastAppliedRemoveAttachmentSentBeforeSeconds.set(groupPk, deleteAttachBeforeSeconds);
  }
}

function isNew(seconds: number | null, applied = 0): seconds is number {
  return Number.isFinite(seconds) && Number(seconds) > applied;
}

/** Deletes old messages with attachments: the whole messages, not only the attachments. */
async function removeAttachments(
  conversationId: GroupPubkeyType,
  deleteAttachBeforeSeconds: number,
) {
  const messages = await StoredMessages.getAllMessagesWithAttachmentsInConversationSentBefore({
    deleteAttachBeforeSeconds,
    conversationId,
  });
  log.info(`messages with attachments sent before ${deleteAttachBeforeSeconds}:`, messages.length);
  await destroyMessagesAndUpdateRedux(
    messages.map(({ id }) => ({ conversationKey: conversationId, messageId: id })),
  );
}
