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
  const currentName = useConversationUsernameNoFallback(conversationId) ?? '';
  const currentDescription = useDescription(conversationId);
  const isPending = useIsChangePending(conversationId);
  // Show the current value until the user edits the field. Saving a stale copy would undo another admin's
  // change.
  const [name = currentName, setName] = useState<string>();
  const [description = currentDescription, setDescription] = useState<string>();
  const avatarPointer = useAvatarPointer(conversationId);
  const [firstAvatarPointer] = useState(avatarPointer);
  const saveDetails = useSaveDetails(conversationId, part);

  // The current texts may be longer than those that can be entered here: other applications have other limits.
  // This must not prevent the user from changing only one of them.
  const nameError = name && name === currentName ? '' : getNameError(part, name);
  const descriptionError =
    description === currentDescription ? '' : getDescriptionError(part, description);
  const hasNewTexts = name !== currentName || description !== currentDescription;
  // The dialog for the picture has already saved a new picture, so "Save" only has to close this dialog.
  const hasNewAvatar = avatarPointer !== firstAvatarPointer;
  const cannotSave = Boolean(nameError || descriptionError) || isPending;

  const close = () => dispatch(updateConversationDetailsModal(null));
  const save = () => {
    if (cannotSave) return;
    if (!hasNewTexts) {
      if (hasNewAvatar) close();
      return;
    }
    const newName = trimWhitespace(name);
    const newDescription = description.trim();
    if (newName === currentName && newDescription === currentDescription) return;
    saveDetails(newName, newDescription);
  };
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
          {!hasNewAvatar && <ModalAction text={tr('cancel')} isDanger onClick={close} />}
        </ModalActions>
      }
    >
      {part !== 'group' && <EditablePicture conversationId={conversationId} />}
      <SimpleVessaInput
        value={name}
        onValueChanged={setName}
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
            show={Boolean(name)}
            onClearInputClicked={() => setName('')}
            dataTestId={`clear-${part}-info-name-button`}
          />
        }
      />
      {part !== 'profile' && (
        <SimpleVessaTextarea
          value={description}
          onValueChanged={setDescription}
          placeholder={tr(TEXTS[part].description)}
          ariaLabel={tr(TEXTS[part].description)}
          allowEscapeKeyPassthrough
          providedError={descriptionError}
          inputDataTestId={`update-${part}-info-description-input`}
          errorDataTestId="error-message"
          buttonEnd={
            <ClearInputButton
              show={Boolean(description)}
              onClearInputClicked={() => setDescription('')}
              dataTestId={`clear-${part}-info-description-button`}
            />
          }
        />
      )}
      <VessaSpinner $loading={isPending} $height="30px" />
    </VessaWrapperModal>
  );
}

/** The picture of a conversation. A click opens the dialog that changes it. */
function EditablePicture({ conversationId }: { conversationId: string }) {
  const dispatch = useAppDispatch();
  const avatarPath = useAvatarPath(conversationId);
  const edit = () => dispatch(updateEditProfilePictureModal({ conversationId }));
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
