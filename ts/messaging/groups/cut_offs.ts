/** Admins clear a group up to some time: everybody's device then deletes what is older. */
import type { GroupInfo } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../data/data';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { removeMessagesSentBefore } from '../conversations/remove_message';
import { destroyMessagesAndUpdateRedux } from '../disappearing/destroy_messages';

/** In seconds, since the start: what is done need not be done after every poll. */
const lastAppliedRemoveMsgSentBeforeSeconds = new Map<GroupPubkeyType, number>();
const lastAppliedRemoveAttachmentSentBeforeSeconds = new Map<GroupPubkeyType, number>();

const unconfirmed = new Set<GroupPubkeyType>();

/** Until the group's swarm has the new time, nothing is deleted by it here: it may be taken back. */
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

/** The messages go whole, with their files. */
async function removeAttachments(
  conversationId: GroupPubkeyType,
  deleteAttachBeforeSeconds: number,
) {
  const messages = await Data.getAllMessagesWithAttachmentsInConversationSentBefore({
    deleteAttachBeforeSeconds,
    conversationId,
  });
  log.info(`messages with attachments sent before ${deleteAttachBeforeSeconds}:`, messages.length);
  await destroyMessagesAndUpdateRedux(
    messages.map(({ id }) => ({ conversationKey: conversationId, messageId: id })),
  );
}
