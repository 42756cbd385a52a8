/**
 * An admin can clear a group up to a certain time (the cut-off). The devices of all members then delete older
 * messages.
 */
import type { GroupInfo } from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { JobQueues } from '../../util/job_queue';
import { log } from '../../util/logger';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { removeMessagesSentBefore } from '../conversations/remove_message';
import { destroyMessagesAndUpdateRedux } from '../disappearing/destroy_messages';
import { StoredMessages } from '../messages/stored_messages';

/**
 * The latest time up to which this device has cleared each group, in seconds. Without it, each poll would
 * delete the same messages again.
 */
const lastAppliedRemoveMsgSentBeforeSeconds = new Map<GroupPubkeyType, number>();
const lastAppliedRemoveAttachmentSentBeforeSeconds = new Map<GroupPubkeyType, number>();

const unconfirmed = new Set<GroupPubkeyType>();
const clearings = new JobQueues();

/** Runs `clear`, which clears the group for everyone. Meanwhile, `getCutOff` waits. */
export const runClearing = (groupPk: GroupPubkeyType, clear: () => Promise<void>): Promise<void> =>
  clearings.of(groupPk).add(clear);

/**
 * Runs `push`, which uploads a new time up to which the group is cleared. Meanwhile, this device deletes no
 * messages of the group, because the old time is restored if the upload fails.
 */
export async function holdCutOffs<T>(groupPk: GroupPubkeyType, push: () => Promise<T>): Promise<T> {
  unconfirmed.add(groupPk);
  try {
    return await push();
  } finally {
    unconfirmed.delete(groupPk);
  }
}

/**
 * Returns the time, in milliseconds, up to which an admin has cleared the group. Older messages are ignored. If
 * the user is clearing the group on this device, waits until that has succeeded or failed.
 */
export async function getCutOff(groupPk: GroupPubkeyType): Promise<number> {
  await clearings.of(groupPk).add(() => {});
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  const seconds = Math.max(info?.deleteBeforeSeconds ?? 0, info?.deleteAttachBeforeSeconds ?? 0);
  return seconds * DURATION.SECONDS;
}

/**
 * Deletes the messages that an admin has cleared. With `keepsUnsent`, keeps our messages that are still
 * waiting to be sent: the admin has never seen them.
 */
export async function applyCutOffs(
  groupPk: GroupPubkeyType,
  { deleteBeforeSeconds, deleteAttachBeforeSeconds }: GroupInfo,
  { keepsUnsent }: { keepsUnsent: boolean },
): Promise<void> {
  if (unconfirmed.has(groupPk)) return;
  if (isNew(deleteBeforeSeconds, lastAppliedRemoveMsgSentBeforeSeconds.get(groupPk))) {
    await removeMessagesSentBefore(groupPk, deleteBeforeSeconds, keepsUnsent);
    lastAppliedRemoveMsgSentBeforeSeconds.set(groupPk, deleteBeforeSeconds);
  }
  if (isNew(deleteAttachBeforeSeconds, lastAppliedRemoveAttachmentSentBeforeSeconds.get(groupPk))) {
    await removeAttachments(groupPk, deleteAttachBeforeSeconds, keepsUnsent);
    lastAppliedRemoveAttachmentSentBeforeSeconds.set(groupPk, deleteAttachBeforeSeconds);
  }
}

function isNew(seconds: number | null, applied = 0): seconds is number {
  return Number.isFinite(seconds) && Number(seconds) > applied;
}

/** Deletes all messages that have attachments and are older than the cut-off, including their text. */
async function removeAttachments(
  conversationId: GroupPubkeyType,
  deleteAttachBeforeSeconds: number,
  keepsUnsent: boolean,
) {
  const found = await StoredMessages.getAllMessagesWithAttachmentsInConversationSentBefore({
    deleteAttachBeforeSeconds,
    conversationId,
  });
  const messages = found.filter(message => !keepsUnsent || !message.isBeingSent());
  log.info(
    `deleting ${messages.length} messages with attachments from before ${deleteAttachBeforeSeconds}`,
  );
  await destroyMessagesAndUpdateRedux(
    messages.map(({ id }) => ({ conversationKey: conversationId, messageId: id })),
  );
}
