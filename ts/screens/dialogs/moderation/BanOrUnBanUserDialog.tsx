/*
 * Bans a user from a community or lifts a ban, depending on banType. The dialog collects the id,
 * either given by the caller or typed, and passes it to banOrUnBanUserCall, which checks it, sends
 * the request and shows a toast with the result. useRequest runs that call, and its isRunning
 * state locks the field and the action buttons in the meantime.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import {
  tolvanV3BanUser,
  tolvanV3UnbanUser,
} from '../../../messaging/communities/requests/moderate';
import { ConvoHub } from '../../../messaging/conversations/registry';
import type { DialogOptions } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { PubKey } from '../../../shared/pub_key';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { updateBanOrUnbanUserModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalDescription, ModalFlexContainer } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { useRequest } from '../use_request';

type Options = DialogOptions['banOrUnbanUserModal'];

/**
 * Bans somebody from a community, or lifts the ban. Without `pubkey`, the user types an id, and the dialog
 * then stays open for the next one.
 */
export default function BanOrUnBanUserDialog({ conversationId, banType, pubkey }: Options) {
  const dispatch = useAppDispatch();
  const [typed, setTyped] = useState('');
  const { isRunning, run } = useRequest();
  // Called even when there is no pubkey, because hooks must run in the same order on each render.
  // The name is used only if a pubkey was given.
  const name = useConversationUsernameWithFallback(true, pubkey);
  const close = () => dispatch(updateBanOrUnbanUserModal(null));
  const isBan = banType === 'ban';
  const title = tr(isBan ? 'banUser' : 'banUnbanUser');
  // A given pubkey takes precedence over typed text. The follow-up closes the dialog in that case,
  // since its one job is done, and otherwise empties the field for the next id.
  const change = (deleteAll: boolean) =>
    run(
      () => banOrUnBanUserCall({ conversationId, banType, userId: pubkey || typed, deleteAll }),
      () => (pubkey ? close() : setTyped('')),
    );
  // With a given pubkey, the locked field shows the name and the shortened id. The Set merges them
  // when both are the same text, so a user without a name is not shown twice. The second button
  // deletes messages as well when banning a given user, and is Cancel in the other cases.
  return (
    <VessaWrapperModal
      modalId="banOrUnbanUserModal"
      headerChildren={<ModalBasicHeader title={title} />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={title}
            isDanger={isBan && !pubkey}
            disabled={isRunning}
            dataTestId="ban-user-confirm-button"
            onClick={() => change(false)}
          />
          {isBan && pubkey ? (
            <ModalAction
              text={tr('banDeleteAll')}
              isDanger
              disabled={isRunning}
              dataTestId="ban-user-delete-all-confirm-button"
              onClick={() => change(true)}
            />
          ) : (
            <ModalAction text={tr('cancel')} onClick={close} />
          )}
        </ModalActions>
      }
    >
      <ModalFlexContainer>
        {!pubkey && (
          <ModalDescription
            localizerProps={{ token: isBan ? 'banUserDescription' : 'banUnbanUserDescription' }}
            dataTestId="modal-description"
          />
        )}
        <SimpleVessaInput
          value={pubkey ? [...new Set([name, PubKey.shorten(pubkey)])].join(' ') : typed}
          onValueChanged={setTyped}
          placeholder={tr('accountIdEnter')}
          ariaLabel={tr('accountIdEnter')}
          autoFocus
          disabled={isRunning || Boolean(pubkey)}
          allowEscapeKeyPassthrough
          inputDataTestId="ban-user-input"
        />
        <VessaSpinner $loading={isRunning} $height="30px" />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}

interface Ban extends Pick<Options, 'banType' | 'conversationId'> {
  userId: string;
  deleteAll: boolean;
}

/**
 * Resolves to whether the change went through. An invalid id gives false before any request is
 * sent, and each way out shows its own toast, so the caller need not report anything.
 */
async function banOrUnBanUserCall(change: Ban): Promise<boolean> {
  const user = PubKey.from(change.userId);
  if (!user) {
    ToastUtils.pushInvalidPubKey();
    return false;
  }
  // Throws if the conversation no longer exists, so no request is sent without a room.
  const room = ConvoHub.use().getOrThrow(change.conversationId).toOpenGroupV2();
  if (change.banType === 'ban') {
    // One result stands for both steps. If the ban succeeds but deleting the messages is refused,
    // this is false and the failure toast appears.
    const isDone = await tolvanV3BanUser(user, room, change.deleteAll);
    if (isDone) ToastUtils.pushUserBanSuccess();
    else ToastUtils.pushUserBanFailure();
    return isDone;
  }
  const isDone = await tolvanV3UnbanUser(user, room);
  if (isDone) ToastUtils.pushUserUnbanSuccess();
  else ToastUtils.pushUserUnbanFailure();
  return isDone;
}
