/*
 * Lets the user type one or more ids, separated by commas, and makes those people admins of a
 * community. The text is the main state: the list of people and the check against the limit are
 * worked out from it on each render. The button and the Enter key lead to the same function, which
 * hands the request to useRequest, and the field is locked while that is running.
 */
import { useState } from 'react';
import { PLURAL_COUNT_OTHER, tr } from '../../../localization/locale_tools';
import { MAX_SUBREQUESTS_COUNT } from '../../../network/storage/sub_requests/snode_api_sub_request';
import type { DialogOptions } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { PubKey } from '../../../shared/pub_key';
import { updateAddModeratorsModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalDescription, ModalFlexContainer } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { ClearInputButton } from '../../../ui/inputs/ClearInputButton';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { addAdmins } from '../../actions/communities/change_admins';
import { useRequest } from '../use_request';

/** Makes people admins of a community. Stays open, so that more can be added. */
export default function AddModeratorsDialog({
  conversationId,
}: DialogOptions['addModeratorsModal']) {
  const dispatch = useAppDispatch();
  const [typed, setTyped] = useState('');
  const { isRunning, run } = useRequest();
  const close = () => dispatch(updateAddModeratorsModal(null));
  // An entry that is no valid id turns into an empty array, which flatMap drops. Two valid ids
  // with a mistyped one between them therefore give two people. Repeated ids are kept and count
  // separately towards the limit.
  const people = typed.split(',').flatMap(id => PubKey.from(id.trim()) ?? []);
  // The limit itself is still allowed: exactly MAX_SUBREQUESTS_COUNT people can be added in one
  // go.
  const isTooMany = people.length > MAX_SUBREQUESTS_COUNT;
  // Enter in the field calls this even when the button is disabled, so the limit has to be checked
  // here as well. The toast appears when not a single valid id is left.
  const add = () => {
    if (people.length === 0) ToastUtils.pushInvalidPubKey();
    else if (!isTooMany) {
      void run(
        () => addAdmins(conversationId, people),
        () => setTyped(''),
      );
    }
  };
  return (
    <VessaWrapperModal
      modalId="addModeratorsModal"
      headerChildren={<ModalBasicHeader title={tr('addAdmin', { count: PLURAL_COUNT_OTHER })} />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={tr('add')}
            disabled={isRunning || !typed || isTooMany}
            dataTestId="add-admins-confirm-button"
            onClick={add}
          />
          <ModalAction text={tr('cancel')} dataTestId="add-admins-cancel-button" onClick={close} />
        </ModalActions>
      }
    >
      <ModalFlexContainer>
        <ModalDescription localizerProps={{ token: 'addAdminsDescription' }} />
        <SimpleVessaInput
          value={typed}
          onValueChanged={setTyped}
          onEnterPressed={add}
          placeholder={tr('accountIdEnter')}
          ariaLabel={tr('accountIdEnter')}
          textSize="md"
          autoFocus
          disabled={isRunning}
          allowEscapeKeyPassthrough
          inputDataTestId="add-admins-input"
          buttonEnd={
            <ClearInputButton
              show={Boolean(typed) && !isRunning}
              onClearInputClicked={() => setTyped('')}
              dataTestId="clear-add-admins-button"
            />
          }
        />
        <VessaSpinner $loading={isRunning} $height="30px" />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}
