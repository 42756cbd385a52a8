/*
 * Draws a modal that edits the nickname stored on a conversation. The text comes from the store
 * until the user types, and from local state after that. Save, Remove and the Enter key all go
 * through one save function, which looks up the conversation, sets the nickname and closes the
 * modal if that worked.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { ConvoHub } from '../../../messaging/conversations/registry';
import type { DialogOptions } from '../../../shared/dialogs';
import { PubKey } from '../../../shared/pub_key';
import {
  useConversationRealName,
  useIsPrivateAndFriend,
  useNickname,
} from '../../../store/conversations/hooks';
import { changeNickNameModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalDescription, ModalFlexContainer } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { runAction } from '../../actions/run_action';
import { useCloseWhenLost } from '../../common/hooks/use_close_when_lost';
import { NicknameInput } from './NicknameInput';

/** Sets or removes our nickname for a contact. Only we can see it. */
export default function VessaNicknameDialog({ conversationId }: DialogOptions['nickNameModal']) {
  const dispatch = useAppDispatch();
  const nickname = useNickname(conversationId);
  // An empty name also falls back to the shortened id, because of || instead of ??, so the
  // description has something to call the contact.
  const name = useConversationRealName(conversationId) || PubKey.shorten(conversationId);
  // Show the saved nickname until the user types, since another device may change it in the meantime.
  const [typed = nickname ?? '', setTyped] = useState<string>();
  // Close the dialog if another device deletes the contact. This doesn't happen automatically, because the
  // conversation is kept.
  useCloseWhenLost('nickNameModal', !useIsPrivateAndFriend(conversationId));
  const close = () => dispatch(changeNickNameModal(null));
  // Null removes the nickname.
  const save = async (newNickname: string | null) => {
    const convo = ConvoHub.use().get(conversationId);
    // The dialog closes only if runAction reports success. After a failure it stays open with the
    // typed text, so the user can try again.
    if (await runAction(() => convo?.setNickname(newNickname))) close();
  };
  // Save depends on the typed text, Remove on the saved nickname. If "Sis" is saved and the user
  // empties the field, typed is '' and not undefined, so the default doesn't bring "Sis" back:
  // Save is disabled, while Remove still works.
  return (
    <VessaWrapperModal
      modalId="nickNameModal"
      headerChildren={<ModalBasicHeader title={tr('nicknameSet')} showExitIcon />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={tr('save')}
            disabled={!typed}
            dataTestId="set-nickname-confirm-button"
            onClick={() => save(typed)}
          />
          <ModalAction
            text={tr('remove')}
            isDanger
            disabled={!nickname}
            dataTestId="set-nickname-remove-button"
            onClick={() => save(null)}
          />
        </ModalActions>
      }
    >
      <ModalFlexContainer>
        <ModalDescription localizerProps={{ token: 'nicknameDescription', name }} />
        <NicknameInput nickname={typed} setStateNickname={setTyped} onConfirm={() => save(typed)} />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}
