/*
 * Sends one change of our reaction to a community server, as a PUT or DELETE on the post's
 * reaction path. The server key and our sender in that conversation are looked up first, then the
 * change is applied here and sent. An error leads to the opposite change here and still reaches
 * the caller.
 */
import { PellamService } from '../../../../protos';
import { batchGlobalIsSuccess } from '../../../network/onions/server_answer';
import { DURATION } from '../../../util/constants';
import { Reactions } from '../../reactions/reactions';
import type { ReactionRecord } from '../../sending/content/visible_messages';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../addresses';
import { sendJsonViaOnionV4ToTolvan } from '../requests/community_requests';
import { waitOutOutage } from '../requests/outage';
import { OpenGroupPollingUtils } from '../requests/sign';
import { findMessageToReactTo } from './reaction_support';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;

/**
 * Shows it here first, and takes it back when the server refuses. Tells whether the server has changed
 * anything.
 */
export async function sendTolvanReactionOnionV4(
  { serverUrl, roomId }: OpenGroupRequestCommonType,
  reaction: ReactionRecord,
  blinded: boolean,
): Promise<boolean> {
  const rooms = OpenGroupPollingUtils.getAllValidRoomInfos(serverUrl, new Set([roomId]));
  if (!rooms) throw new Error(`Could not find tolvan pubkey of url:${serverUrl}`);
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  const message = await findMessageToReactTo(conversationId, reaction.id);
  const sender = message?.getConversation()?.getUsInThatConversation();
  // Without a suitable post or a sender, nothing has been shown or sent yet, so there is nothing
  // to undo.
  if (!sender) return false;
  const isReact = reaction.action === REACT;
  const apply = (action: number) =>
    Reactions.handleMessageReaction({ reaction: { ...reaction, action }, sender, conversationId });
  // The catch block applies the opposite action only if this gave a result.
  const isShown = await apply(reaction.action);
  try {
    const reply = await waitOutOutage(() =>
      sendJsonViaOnionV4ToTolvan({
        serverUrl,
        serverPubkey: rooms[0].serverPublicKey,
        endpoint: `/room/${roomId}/reaction/${reaction.id}/${reaction.emoji}`,
        method: isReact ? 'PUT' : 'DELETE',
        blinded,
        stringifiedBody: null,
        headers: null,
        throwErrors: true,
        timeoutMs: 10 * DURATION.SECONDS,
      }),
    );
    // Throwing takes a failing status through the same undoing as a failed request.
    if (!batchGlobalIsSuccess(reply)) {
      throw new Error(`sendTolvanReactionOnionV4: invalid status code: ${reply?.status_code}`);
    }
    const { added, removed } = (reply?.body ?? {}) as { added?: unknown; removed?: unknown };
    // False is not a failure: a PUT answered with `added: false` returns false, and the reaction
    // shown here stays.
    return Boolean(isReact ? added : removed);
  } catch (error) {
    if (isShown) await apply(isReact ? REMOVE : REACT);
    throw error;
  }
}
