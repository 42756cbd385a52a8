/** Joins a community and informs the user. */
import { tr, tStripped } from '../../localization/locale_tools';
import { ToastUtils } from '../../shared/notices';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { OpenGroupUtils, type ParsedRoom, parseOpenGroupV2 } from './addresses';
import { hasExistingOpenGroup, moveToOurTolvanUrl } from './default_server';
import { getOpenGroupManager } from './polling/community_manager';

export interface JoinProgress {
  loadingState: 'started' | 'finished' | 'failed';
  conversationKey: string | null;
}

type JoinError = 'communityEnterUrlErrorInvalid' | 'communityJoinedAlready' | 'communityJoinError';

const TIMEOUT = 20 * DURATION.SECONDS;

/**
 * Joins the community with this URL. Never rejects. Returns true if we have joined it. Otherwise
 * `errorHandler` receives a text for the user.
 */
export async function joinOpenGroupV2WithUIEvents(
  completeUrl: string,
  showToasts: boolean,
  uiCallback?: (progress: JoinProgress) => void,
  errorHandler?: (text: string) => void,
): Promise<boolean> {
  const fail = (toastId: string, error: JoinError) => {
    if (showToasts) ToastUtils.pushToastError(toastId, tStripped(error));
    errorHandler?.(tr(error));
    return false;
  };
  const room = parseOpenGroupV2(completeUrl);
  if (!room) return fail('connectToServer', 'communityEnterUrlErrorInvalid');
  const { serverUrl, roomId } = room;
  const conversationKey = OpenGroupUtils.getOpenGroupV2ConversationId(
    moveToOurTolvanUrl(serverUrl),
    roomId,
  );
  const joined = ConvoHub.use().get(conversationKey);
  if (joined?.isActive() || hasExistingOpenGroup(serverUrl, roomId)) {
    // Save the community in our configuration again: our other devices may have missed that we have joined
    // it.
    await joined?.commit().catch(error => log.warn('could not save a joined community:', error));
    return fail('communityJoinedAlready', 'communityJoinedAlready');
  }
  if (showToasts) ToastUtils.pushToastInfo('connectingToServer', tStripped('callsConnecting'));
  uiCallback?.({ loadingState: 'started', conversationKey });
  let isOver = false;
  const attempt = joinOpenGroupV2(room).then(convo => {
    if (isOver) {
      ToastUtils.pushChatIsReady(convo.id, convo.getNicknameOrRealUsernameOrPlaceholder());
      return;
    }
    if (showToasts) {
      ToastUtils.pushToastSuccess('connectToServerSuccess', tStripped('communityJoined'));
    }
    uiCallback?.({ loadingState: 'finished', conversationKey: convo.id });
  });
  try {
    // After the time-out, the attempt continues. If it succeeds later, a notice offers to open the community.
    await timeout(attempt, TIMEOUT);
    return true;
  } catch (error) {
    isOver = true;
    log.warn('joining a community failed:', error);
    fail('communityJoinError', 'communityJoinError');
    uiCallback?.({ loadingState: 'failed', conversationKey: null });
    return false;
  }
}

async function joinOpenGroupV2(room: ParsedRoom): Promise<ConversationModel> {
  const serverUrl = OpenGroupUtils.prefixify(room.serverUrl);
  const convo = await getOpenGroupManager().attemptConnectionV2OneAtATime(
    serverUrl,
    room.roomId,
    room.serverPublicKey.toLowerCase(),
  );
  if (!convo) throw new Error(tStripped('communityJoinError'));
  return convo;
}
