/** Shows short notices to the user. Any code may call these functions. */
import { sanitizeHtmlTags, tStripped } from '../localization/locale_tools';
import { type Notice, tell, VessaToastType } from './events';

const { Info, Success, Warning, Error: Failure } = VessaToastType;

export const ToastUtils = {
  pushToastError: (id: string, description: string) =>
    tell('notice', { id, type: Failure, description }),
  pushToastWarning: (id: string, description: string, onToastClick?: () => void) =>
    tell('notice', { id, type: Warning, description, onToastClick }),
  pushToastInfo: (id: string, description: string, onToastClick?: () => void) =>
    tell('notice', { id, type: Info, description, onToastClick }),
  pushToastSuccess: (id: string, description: string) =>
    tell('notice', { id, type: Success, description }),

  pushLoadAttachmentFailure: (message?: string) =>
    pushText(
      Failure,
      'unableToLoadAttachment',
      [tStripped('attachmentsErrorLoad'), message].filter(Boolean).join(' '),
    ),
  pushFoldersNotSent: () =>
    pushText(Failure, 'attachmentsErrorFolder', tStripped('attachmentsErrorFolder')),
  pushFileSizeErrorAsByte: () =>
    pushText(Failure, 'fileSizeWarning', tStripped('attachmentsErrorSize')),
  pushFailedToSaveFile: () =>
    pushText(Failure, 'attachmentsSaveError', tStripped('attachmentsSaveError')),
  pushAttachmentsErrorTypes: () =>
    pushText(Failure, 'attachmentsErrorTypes', tStripped('attachmentsErrorTypes')),
  pushMaximumAttachmentsError: () =>
    pushText(Failure, 'attachmentsErrorNumber', tStripped('attachmentsErrorNumber')),
  pushNoMediaUntilApproved: () =>
    pushText(Failure, 'noMediaUntilApproved', tStripped('messageRequestPendingDescription')),
  pushCopiedToClipBoard: () => pushText(Info, 'copiedToClipboard', tStripped('copied')),
  pushRestartNeeded: () => pushText(Info, 'restartNeeded', tStripped('settingsRestartDescription')),
  pushGenericError: () => pushText(Failure, 'errorGeneric', tStripped('errorGeneric')),
  pushNoConnection: () => pushText(Failure, 'errorConnection', tStripped('errorConnection')),
  pushInvalidPubKey: () =>
    pushText(Failure, 'accountIdErrorInvalid', tStripped('accountIdErrorInvalid')),

  pushUserBanSuccess: () => pushText(Success, 'userBanned', tStripped('banUserBanned')),
  pushUserBanFailure: () => pushText(Failure, 'userBanFailed', tStripped('banErrorFailed')),
  pushUserUnbanSuccess: () => pushText(Success, 'userUnbanned', tStripped('banUnbanUserUnbanned')),
  pushUserUnbanFailure: () =>
    pushText(Failure, 'userUnbanFailed', tStripped('banUnbanErrorFailed')),
  pushUnblockToSend: () => pushText(Info, 'unblockToSend', tStripped('blockBlockedDescription')),

  /** Offers to open a chat that was ready only when the user had turned to something else. */
  pushChatIsReady: (conversationId: string, name = '') =>
    pushText(Info, `chatIsReady ${conversationId}`, `${tStripped('open')} “${name}”`, {
      onToastClick: () => tell('conversationToOpen', { conversationId }),
    }),

  pushUnableToCall: () => pushText(Failure, 'unableToCall', tStripped('callsCannotStart')),
  pushedMissedCall: (userName: string) =>
    pushText(Info, 'missedCall', tStripped('callsMissedCallFrom', { name: userName })),
  pushedMissedCallCauseOfPermission: (conversationName: string) =>
    pushText(
      Info,
      'missedCallPermission',
      tStripped('callsYouMissedCallPermissions', { name: conversationName }),
      { onToastClick: openPrivacySettings },
    ),
  pushVideoCallPermissionNeeded: () =>
    pushText(Info, 'videoCallPermissionNeeded', tStripped('callsPermissionsRequiredDescription'), {
      onToastClick: openPrivacySettings,
    }),
  pushAudioPermissionNeeded: () =>
    pushText(
      Info,
      'audioPermissionNeeded',
      tStripped('permissionsMicrophoneAccessRequiredDesktop'),
      { onToastClick: openPrivacySettings },
    ),
  pushNoCameraFound: () => pushText(Warning, 'noCameraFound', tStripped('cameraErrorNotFound')),
  pushNoAudioInputFound: () => pushText(Warning, 'noAudioInputFound', tStripped('audioNoInput')),
  /** Shown during a call when another microphone is used, because the previous one was unplugged. */
  pushMicrophoneChanged: (name: string) =>
    pushText(Info, 'microphoneChanged', `${tStripped('permissionsMicrophone')}: ${name}`),
  pushNoAudioOutputFound: () => pushText(Warning, 'noAudioOutputFound', tStripped('audioNoOutput')),

  pushOriginalNotFound: () =>
    pushText(Failure, 'messageErrorOriginal', tStripped('messageErrorOriginal')),
  pushDeleted: (count: number) =>
    pushText(Success, 'deleted', tStripped('deleteMessageDeleted', { count })),
  pushFailedToDelete: (count: number) =>
    pushText(Warning, 'failedToDelete', tStripped('deleteMessageFailed', { count })),
  pushRateLimitHitReactions: () =>
    pushText(Info, 'reactRateLimit', tStripped('emojiReactsCoolDown')),

  pushYouLeftTheGroup: () => pushText(Failure, 'youLeftTheGroup', tStripped('groupMemberYouLeft')),
  pushCannotRemoveGroupAdmin: () =>
    pushText(Warning, 'adminCannotBeRemoved', tStripped('adminCannotBeRemoved')),
  pushFailedToAddAsModerator: () =>
    pushText(Warning, 'adminPromotionFailed', tStripped('adminPromotionFailed')),
  pushFailedToRemoveFromModerator: (names: readonly string[]) => {
    assertNames(names, 'pushFailedToRemoveFromModerator');
    const text = describePeople(names, {
      one: people => tStripped('adminRemoveFailed', people),
      two: people => tStripped('adminRemoveFailedOther', people),
      more: people => tStripped('adminRemoveFailedMultiple', people),
    });
    pushText(Warning, 'adminRemoveFailed', text);
  },
  pushUserRemovedFromModerators: (names: readonly string[]) => {
    assertNames(names, 'pushUserRemovedFromModerators');
    const text = describePeople(names, {
      one: people => tStripped('adminRemovedUser', people),
      two: people => tStripped('adminRemovedUserOther', people),
      more: people => tStripped('adminRemovedUserMultiple', people),
    });
    pushText(Success, 'adminRemovedUser', text);
  },
  pushUserAddedToModerators: (names: readonly string[]) => {
    const text = describePeople([...names].sort(), {
      one: people => tStripped('adminPromotedToAdmin', people),
      two: people => tStripped('adminTwoPromotedToAdmin', people),
      more: people => tStripped('adminMorePromotedToAdmin', people),
    });
    pushText(Success, 'adminPromotedToAdmin', names.length ? text : tStripped('groupUpdated'));
  },
};

/** Shows a text without formatting. Escapes it, since it may contain names with "<". */
function pushText(
  type: VessaToastType,
  id: string,
  text: string,
  more?: Pick<Notice, 'onToastClick'>,
) {
  tell('notice', { id, type, description: sanitizeHtmlTags(text), ...more });
}

function openPrivacySettings() {
  tell('dialogToOpen', { name: 'userSettingsModal', options: { userSettingsPage: 'privacy' } });
}

function assertNames(names: readonly string[], caller: string) {
  if (names.length === 0) throw new Error(`${caller} invalid case error`);
}

interface TextsForPeople {
  one: (people: { name: string }) => string;
  two: (people: { name: string; other_name: string }) => string;
  more: (people: { name: string; count: number }) => string;
}

function describePeople([name, otherName, ...others]: readonly string[], texts: TextsForPeople) {
  if (otherName === undefined) return texts.one({ name });
  if (others.length === 0) return texts.two({ name, other_name: otherName });
  return texts.more({ name, count: others.length + 1 });
}
