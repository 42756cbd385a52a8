/*
 * Draws a confirmation dialog and, once confirmed, asks the community server to remove one emoji
 * from a message. The dialog follows the message in the store and closes itself when there is
 * nothing left to clear. Two local flags steer it: one blocks the buttons and shows the spinner
 * during the request, the other keeps the dialog open after the first attempt. Success closes the
 * dialog, while failure shows a toast and leaves it ready for another try.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { clearTolvanReactionByServerId } from '../../../messaging/communities/reactions/clear_reaction';
import { ConvoHub } from '../../../messaging/conversations/registry';
import type { DialogOptions } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { updateReactClearAllModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { useMessageReactsPropsById } from '../../../store/messages/reactions';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalDescription, ModalFlexContainer } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { useCloseWhenLost } from '../../common/hooks/use_close_when_lost';

/** Asks a moderator to confirm before removing all reactions with one emoji from a message. */
export default function ReactClearAllModal({
  reaction,
  messageId,
}: DialogOptions['reactClearAllModal']) {
  const dispatch = useAppDispatch();
  const message = useMessageReactsPropsById(messageId);
  const [isClearing, setIsClearing] = useState(false);
  const [hasTried, setHasTried] = useState(false);
  const close = () => dispatch(updateReactClearAllModal(null));
  // Clearing hides the reactions at once. If the server refuses, they appear again a moment later, and the
  // dialog stays open.
  const isLost = !message || (!hasTried && !message.reacts?.[reaction]);
  // The hook has to run before the early return below, because React needs the same hooks in each
  // render. While the dialog is being closed, the component draws nothing.
  useCloseWhenLost('reactClearAllModal', isLost);
  if (isLost) return null;

  const clear = async () => {
    setIsClearing(true);
    // Set before the request starts and never reset. From then on a missing entry for the emoji no
    // longer counts as lost, but a missing message still does.
    setHasTried(true);
    const isCleared = await clearReaction(message, reaction);
    // This line is reached after failures too, since clearReaction turns its errors into false.
    // Otherwise a rejected request would leave both buttons disabled.
    setIsClearing(false);
    if (isCleared) close();
    else ToastUtils.pushGenericError();
  };
  return (
    <VessaWrapperModal
      modalId="reactClearAllModal"
      headerChildren={<ModalBasicHeader title={tr('clearAll')} />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={tr('clear')}
            isDanger
            disabled={isClearing}
            onClick={() => void clear()}
          />
          <ModalAction text={tr('cancel')} disabled={isClearing} onClick={close} />
        </ModalActions>
      }
    >
      <ModalFlexContainer>
        <ModalDescription localizerProps={{ token: 'emojiReactsClearAll', emoji: reaction }} />
        <VessaSpinner $loading={isClearing} />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}

/** Removes all reactions with one emoji from a message. Returns false if the server has not done so. */
async function clearReaction(
  { convoId, serverId }: { convoId: string; serverId?: number },
  emoji: string,
): Promise<boolean> {
  try {
    const room = ConvoHub.use().getOrThrow(convoId).toOpenGroupV2();
    // A server id of 0 is refused just like a missing one. The error goes to the catch below, so
    // the caller sees a plain false.
    if (!serverId) throw new Error('the message has no id on its server');
    // The await matters: without it, a rejected promise would leave the function without passing
    // through the catch.
    return await clearTolvanReactionByServerId(emoji, serverId, room);
  } catch (error) {
    log.warn('reactions could not be cleared:', error);
    return false;
  }
}
