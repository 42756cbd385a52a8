/*
 * Lets the user edit the name, and for groups and communities the description, of one
 * conversation. The store supplies the current texts, `useEditedText` lays the user's edits over
 * them, and the errors, buttons and `save` are derived from both on each render. `save` hands only
 * the changed texts to `useSaveDetails`, which closes the dialog at once for our own profile and
 * otherwise starts a change whose progress comes back through `useIsChangePending`. The picture is
 * changed in a dialog of its own; here only a different avatar pointer is noticed.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import type { DialogOptions } from '../../../shared/dialogs';
import {
  useAvatarPath,
  useAvatarPointer,
  useConversationUsernameNoFallback,
} from '../../../store/conversations/hooks';
import {
  updateConversationDetailsModal,
  updateEditProfilePictureModal,
} from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { ClearInputButton } from '../../../ui/inputs/ClearInputButton';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { SimpleVessaTextarea } from '../../../ui/inputs/SimpleVessaTextarea';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { trimWhitespace } from '../../../util/string';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { UploadFirstImageButton } from '../../common/avatar/UploadFirstImageButton';
import { ProfileAvatar } from '../../common/identity/ProfileHeader';
import { getDescriptionError, getNameError } from './field_errors';
import { useDescription, useIsChangePending, usePartDetail } from './subject_hooks';
import { useSaveDetails } from './use_save_details';

/**
 * Tokens for `tr`, looked up by the result of `usePartDetail`. The profile has a description token
 * only so that `TEXTS[part].description` exists for each part; its description field is not drawn.
 */
const TEXTS = {
  profile: {
    title: 'updateProfileInformation',
    name: 'displayNameEnter',
    description: 'groupDescriptionEnter',
  },
  community: {
    title: 'updateCommunityInformation',
    name: 'communityNameEnter',
    description: 'communityDescriptionEnter',
  },
  group: {
    title: 'updateGroupInformation',
    name: 'groupNameEnter',
    description: 'groupDescriptionEnter',
  },
} as const;

/** Changes our own name, or the name and description of a group or community. */
export default function UpdateConversationDetailsDialog({
  conversationId,
}: DialogOptions['updateConversationDetailsModal']) {
  const dispatch = useAppDispatch();
  const part = usePartDetail(conversationId);
  // A missing name becomes an empty text, so that the comparisons and checks below work with
  // strings only.
  const currentName = useConversationUsernameNoFallback(conversationId) ?? '';
  const currentDescription = useDescription(conversationId);
  const isPending = useIsChangePending(conversationId);
  const nameField = useEditedText(currentName);
  const descriptionField = useEditedText(currentDescription);
  // `edited` is undefined while there is nothing to save, so the current text takes its place. An
  // emptied field gives '' and not undefined, and `??` keeps that as a real edit.
  const name = nameField.edited ?? currentName;
  const description = descriptionField.edited ?? currentDescription;
  const avatarPointer = useAvatarPointer(conversationId);
  // `useState` keeps the pointer from the first render, while `avatarPointer` follows the store. A
  // difference between them means that the picture has changed since the dialog was opened.
  const [firstAvatarPointer] = useState(avatarPointer);
  const saveDetails = useSaveDetails(conversationId, part);

  // The current texts may be longer than those that can be entered here: other applications have other limits.
  // This must not prevent the user from changing only one of them.
  const nameError = name && name === currentName ? '' : getNameError(part, name);
  // A current description of 250 characters gives no error while it is untouched, so the name can
  // still be changed. As soon as it is edited to 240 characters, the limit of 200 applies. The
  // name differs in one point: an empty name is checked even if it equals the current one.
  const descriptionError =
    description === currentDescription ? '' : getDescriptionError(part, description);
  const hasNewTexts = name !== currentName || description !== currentDescription;
  // The dialog for the picture has already saved a new picture, so "Save" only has to close this dialog.
  const hasNewAvatar = avatarPointer !== firstAvatarPointer;
  // A running change blocks saving too, so that a second one can't be started on top of it.
  const cannotSave = Boolean(nameError || descriptionError) || isPending;

  const close = () => dispatch(updateConversationDetailsModal(null));
  const save = () => {
    // The Enter key in the name field calls `save` directly, without regard to the disabled
    // button, so the condition must be checked here again.
    if (cannotSave) return;
    // Without new texts there is nothing to send. Enter then closes the dialog if the picture is
    // new, and does nothing if it isn't.
    if (!hasNewTexts) {
      if (hasNewAvatar) close();
      return;
    }
    // The comparison is repeated after trimming. If the current name is "Ann" and the user typed
    // "Ann ", `hasNewTexts` is true, but `newName` equals the current name and no change is sent
    // for it.
    const newName = trimWhitespace(name);
    const newDescription = description.trim();
    const isRenamed = newName !== currentName;
    const isDescriptionNew = newDescription !== currentDescription;
    if (!isRenamed && !isDescriptionNew) return;
    // Undefined means "leave this text alone", while an empty description means "remove it".
    // Passing an unchanged text instead could overwrite what somebody else has saved in the
    // meantime.
    saveDetails(isRenamed ? newName : undefined, isDescriptionNew ? newDescription : undefined);
  };
  // The buttons depend on what is new. With nothing new there is only "Cancel", with new texts
  // there are both, and with only a new picture there is just "Save", because cancelling would not
  // take the picture back.
  return (
    <VessaWrapperModal
      modalId="updateConversationDetailsModal"
      headerChildren={<ModalBasicHeader title={tr(TEXTS[part].title)} />}
      onClose={close}
      $flexGap="var(--margins-md)"
      buttonChildren={
        <ModalActions>
          {(hasNewTexts || hasNewAvatar) && (
            <ModalAction text={tr('save')} disabled={cannotSave} onClick={save} />
          )}
          {(hasNewTexts || !hasNewAvatar) && (
            <ModalAction text={tr('cancel')} isDanger disabled={isPending} onClick={close} />
          )}
        </ModalActions>
      }
    >
      {part !== 'group' && <EditablePicture conversationId={conversationId} />}
      <SimpleVessaInput
        value={nameField.shown}
        onValueChanged={nameField.change}
        onEnterPressed={save}
        placeholder={tr(TEXTS[part].name)}
        ariaLabel={tr(TEXTS[part].name)}
        autoFocus
        required
        allowEscapeKeyPassthrough
        padding="var(--margins-md)"
        providedError={nameError}
        inputDataTestId={`update-${part}-info-name-input`}
        errorDataTestId="error-message"
        buttonEnd={
          <ClearInputButton
            show={Boolean(nameField.shown)}
            onClearInputClicked={() => nameField.change('')}
            dataTestId={`clear-${part}-info-name-button`}
          />
        }
      />
      {part !== 'profile' && (
        <SimpleVessaTextarea
          value={descriptionField.shown}
          onValueChanged={descriptionField.change}
          placeholder={tr(TEXTS[part].description)}
          ariaLabel={tr(TEXTS[part].description)}
          allowEscapeKeyPassthrough
          providedError={descriptionError}
          inputDataTestId={`update-${part}-info-description-input`}
          errorDataTestId="error-message"
          buttonEnd={
            <ClearInputButton
              show={Boolean(descriptionField.shown)}
              onClearInputClicked={() => descriptionField.change('')}
              dataTestId={`clear-${part}-info-description-button`}
            />
          }
        />
      )}
      <VessaSpinner $loading={isPending} $height="30px" />
    </VessaWrapperModal>
  );
}

/**
 * The text of a field. Until the user edits it, it follows the current value, which others may change. A text
 * that the user has changed back counts as unedited, because saving it would undo the change of somebody else.
 */
function useEditedText(current: string) {
  // `original` is the current text at the time of the first edit. It stays undefined until then,
  // which is how an untouched field is told from one that was changed back.
  const [edit, setEdit] = useState<{ text: string; original: string }>();
  // Say the text was "Ann" when the user typed "Anna", and somebody else then renames it to "Bob".
  // "Anna" still counts as an edit. If the user goes back to "Ann", `edited` is undefined, and the
  // dialog works with "Bob" instead of restoring "Ann".
  const isEdited = edit !== undefined && edit.text !== edit.original;
  return {
    shown: edit?.text ?? current,
    edited: isEdited ? edit.text : undefined,
    // Later edits keep the first `original`. Taking the newest current text each time would make
    // the user's old starting text look like an edit.
    change: (text: string) => setEdit({ text, original: edit?.original ?? current }),
  };
}

/** The picture of a conversation. A click opens the dialog that changes it. */
function EditablePicture({ conversationId }: { conversationId: string }) {
  const dispatch = useAppDispatch();
  const avatarPath = useAvatarPath(conversationId);
  const edit = () => dispatch(updateEditProfilePictureModal({ conversationId }));
  // An empty path counts as no picture, just like a missing one.
  if (!avatarPath) return <UploadFirstImageButton onClick={edit} />;
  return (
    <ProfileAvatar
      conversationId={conversationId}
      avatarPath={avatarPath}
      avatarSize={AvatarSize.XL}
      onAvatarClick={edit}
      onPlusAvatarClick={edit}
      dataTestId="avatar-edit-profile-picture-dialog"
    />
  );
}
