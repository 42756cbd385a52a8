import isEqual from 'lodash/isEqual.js';
import { PellamService } from '../../../../protos';
import { ToastUtils } from '../../../shared/notices';
import { ConvoHub } from '../../conversations/registry';
import type { CommunityReactions } from '../../reactions/community_reactions';
import { Reactions } from '../../reactions/reactions';
import type { ReactionRecord } from '../../sending/content/visible_messages';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../addresses';
import { findServerKey, sendToRoom } from '../requests/post';
import { OpenGroupData } from '../rooms';
import { findMessageToReactTo } from './reaction_support';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;

/**
 * Adds or removes our reaction to a post. Shows the change here first, and undoes it if the server refuses
 * it. Returns true if the server has changed anything.
 */
export async function sendTolvanReactionOnionV4(
  room: OpenGroupRequestCommonType,
  reaction: ReactionRecord,
  blinded: boolean,
): Promise<boolean> {
  const { serverUrl, roomId } = room;
  const serverKey = findServerKey(room);
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  if (!(await findMessageToReactTo(conversationId, reaction.id))) return false;
  const isReact = reaction.action === REACT;
  const isShown = await apply(conversationId, reaction);
  if (isShown) await noteUnanswered(conversationId, reaction);
  try {
    const endpoint = `/room/${roomId}/reaction/${reaction.id}/${encodeURIComponent(reaction.emoji)}`;
    const request = { room, serverKey, endpoint, blinded };
    const method = isReact ? 'PUT' : 'DELETE';
    const body = await sendToRoom(method, request, 'sendTolvanReactionOnionV4');
    return Boolean(isReact ? body?.added : body?.removed);
  } catch (error) {
    const stored = OpenGroupData.getV2OpenGroupRoom(conversationId);
    // If a poll has returned our change, it has succeeded: only the server's response got lost.
    const isUnanswered = stored?.unansweredReactions?.some(other => isEqual(other, reaction));
    if (isShown && stored && !isUnanswered) return true;
    if (isShown) {
      await takeBack(conversationId, reaction);
      ToastUtils.pushGenericError();
    }
    throw error;
  } finally {
    if (isShown) await forgetUnanswered(conversationId, reaction);
  }
}

/**
 * Undoes reactions that the server had not confirmed when the application ended. If the server has received
 * one after all, it appears again with the next poll.
 */
export async function takeBackUnansweredReactions(): Promise<void> {
  for (const [id, { unansweredReactions = [] }] of OpenGroupData.getAllV2OpenGroupRoomsMap()) {
    for (const reaction of unansweredReactions) {
      await takeBack(id, reaction);
      await forgetUnanswered(id, reaction);
    }
  }
}

/** Returns true if the reactions that a poll returned for a message include our unconfirmed change. */
export function hasArrived(
  change: ReactionRecord,
  { id, reactions }: { id: number; reactions: CommunityReactions },
): boolean {
  if (change.id !== id) return false;
  const { you } = reactions[change.emoji] ?? reactions[encodeURIComponent(change.emoji)] ?? {};
  return Boolean(you) === (change.action === REACT);
}

async function apply(conversationId: string, reaction: ReactionRecord): Promise<boolean> {
  const sender = ConvoHub.use().get(conversationId)?.getUsInThatConversation();
  if (!sender) return false;
  const changed = await Reactions.handleMessageReaction({ reaction, sender, conversationId });
  return changed !== undefined;
}

function takeBack(conversationId: string, reaction: ReactionRecord): Promise<boolean> {
  const action = reaction.action === REACT ? REMOVE : REACT;
  return apply(conversationId, { ...reaction, action });
}

function noteUnanswered(conversationId: string, reaction: ReactionRecord): Promise<void> {
  return OpenGroupData.changeRooms([conversationId], ({ unansweredReactions = [] }) => ({
    unansweredReactions: [...unansweredReactions, reaction],
  }));
}

function forgetUnanswered(conversationId: string, reaction: ReactionRecord): Promise<void> {
  return OpenGroupData.changeRooms([conversationId], ({ unansweredReactions }) => ({
    unansweredReactions: unansweredReactions?.filter(other => !isEqual(other, reaction)),
  }));
}
