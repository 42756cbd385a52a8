/*
 * Passes a picture change to the store action that fits the conversation: ourselves, a community
 * or a group. The inner functions are asynchronous and throw for a conversation they have no case
 * for. The returned ones start them without waiting, and send failures to tellOfFailure.
 */
import { OpenGroupUtils } from '../../../messaging/communities/addresses';
import { ToastUtils } from '../../../shared/notices';
import { PubKey } from '../../../shared/pub_key';
import { roomAvatarChange } from '../../../store/communities/changes';
import { useIsMe } from '../../../store/conversations/hooks';
import {
  currentDeviceGroupAvatarChange,
  currentDeviceGroupAvatarRemoval,
} from '../../../store/groups/changes';
import { useAppDispatch } from '../../../store/hooks';
import { clearOurAvatar, updateOurAvatar } from '../../../store/user/change_avatar';
import { log } from '../../../util/logger';

/**
 * Returns functions that start saving or removing the picture. The upload goes on if the user closes the
 * dialog. Otherwise the dialog closes when the upload has finished.
 */
export function useSavePicture(conversationId: string) {
  const dispatch = useAppDispatch();
  const isMe = useIsMe(conversationId);

  const save = async (picture: Blob): Promise<void> => {
    if (isMe) {
      // Our own picture is handed over as bytes, so this case returns before an object URL is
      // created.
      const mainAvatarDecrypted = new Uint8Array(await picture.arrayBuffer());
      await dispatch(updateOurAvatar({ mainAvatarDecrypted }));
      return;
    }
    // The URL keeps the picture in memory until it is revoked, so the finally block does that
    // after a success, a failure or an unsupported conversation.
    const objectUrl = URL.createObjectURL(picture);
    try {
      if (OpenGroupUtils.isOpenGroupV2(conversationId)) {
        // The await matters: without it, the URL would be revoked while the picture may still have
        // to be read from it.
        await dispatch(roomAvatarChange({ conversationId, avatarObjectUrl: objectUrl }));
      } else if (PubKey.is03Pubkey(conversationId)) {
        await dispatch(currentDeviceGroupAvatarChange({ objectUrl, groupPk: conversationId }));
      } else throw new Error('uploadProfileAvatar: unsupported case');
    } finally {
      URL.revokeObjectURL(objectUrl);
    }
  };

  const remove = async (): Promise<void> => {
    if (isMe) await dispatch(clearOurAvatar());
    else if (PubKey.is03Pubkey(conversationId)) {
      await dispatch(currentDeviceGroupAvatarRemoval({ groupPk: conversationId }));
    } else throw new Error('triggerRemovalProfileAvatar: unsupported case');
  };

  return {
    // The caller gets no promise, so a rejection has to be caught here or it would go unhandled.
    save: (picture: Blob) => void save(picture).catch(tellOfFailure),
    remove: () => void remove().catch(tellOfFailure),
  };
}

function tellOfFailure(error: Error): void {
  log.error('the picture was not changed:', error);
  // An error with an empty message is only logged, which avoids a blank toast.
  if (error.message) ToastUtils.pushToastError('edit-profile', error.message);
}
