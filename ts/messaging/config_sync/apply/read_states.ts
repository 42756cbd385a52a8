/** Marks conversations as read or unread if another device of ours has done so. */
import type { ReadState } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../../../util/logger';
import { readAfterSaves } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { markReadElsewhere } from '../../conversations/read_state';
import { ConvoHub } from '../../conversations/registry';
import { refreshInMemoryDetails } from '../../conversations/unread_details';
import { VessaUtilConvoInfoVolatile } from '../mirrors/convo_info_volatile';

/**
 * Errors are caught per type here and per conversation below, so one failure doesn't keep the
 * others from being updated. States without a conversation are skipped.
 */
export async function handleConvoInfoVolatileUpdate(): Promise<void> {
  for (const type of VessaUtilConvoInfoVolatile.getConvoInfoVolatileTypes()) {
    try {
      for (const [convoId, state] of await VessaUtilConvoInfoVolatile.refreshAllOfType(type)) {
        const convo = ConvoHub.use().get(convoId);
        if (convo && differs(convo, state)) {
          await applyConvoVolatileUpdateFromWrapper(convo, type === 'LegacyGroup');
        }
      }
    } catch (error) {
      const { message } = error as Error;
      log.warn(`handleConvoInfoVolatileUpdate of "${type}" failed with error: ${message}`);
    }
  }
}

/**
 * Unread messages count as a difference even if the marks agree, since another device may have
 * read them. With 3 unread messages and equal marks this is true; with 0 and equal marks it is
 * false, and the conversation is skipped.
 */
const differs = (convo: ConversationModel, state: ReadState) =>
  Boolean(convo.unreadDetails?.unreadCount) || hasOtherMark(convo, state);

export const hasOtherMark = (convo: ConversationModel, { forcedUnread }: ReadState) =>
  convo.isMarkedUnread() !== forcedUnread;

async function applyConvoVolatileUpdateFromWrapper(
  convo: ConversationModel,
  isLegacyGroup: boolean,
): Promise<void> {
  const { id } = convo;
  try {
    // The state that the loop compared may be outdated once pending saves are through. So refresh
    // the cache after them and apply only what it then contains.
    await readAfterSaves(id, () =>
      VessaUtilConvoInfoVolatile.refreshConvoVolatileCached(id, isLegacyGroup),
    );
    const state = VessaUtilConvoInfoVolatile.getVolatileInfoCached(id);
    if (!state) return;
    await markReadElsewhere(convo, state.lastReadTsMs);
    await convo.markAsUnread(state.forcedUnread);
    // Comes after both changes, so that the details reflect the new read position as well as the
    // mark.
    await refreshInMemoryDetails(convo);
  } catch (error) {
    const { message } = error as Error;
    log.warn(`applyConvoVolatileUpdateFromWrapper of "${id}" failed with error ${message}`);
  }
}
