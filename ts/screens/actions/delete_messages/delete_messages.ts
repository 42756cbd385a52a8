import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import type { ConversationModel } from '../../../messaging/conversations/conversation';
import { ConvoHub } from '../../../messaging/conversations/registry';
import type { MessageModel } from '../../../messaging/messages/message';
import { StoredMessages } from '../../../messaging/messages/stored_messages';
import type { ConfirmModalState } from '../../../shared/dialogs';
import { PubKey } from '../../../shared/pub_key';
import {
  useIsLegacyGroup,
  useWeAreAdminWithKey,
  useWeAreCommunityAdminOrModerator,
} from '../../../store/conversations/group_hooks';
import { confirmFirst } from '../confirm';
import { type DeletionType, doDeleteSelectedMessages } from './delete_selected';

type DeleteMessages = (
  messageIds: string | string[],
  /**
   * The file on which the menu was opened, or null. Only the text of the question depends on it: the whole
   * message is deleted in any case.
   */
  dataAttachmentIndex: number | null,
) => Promise<void>;

/** Asks whether to delete messages on this device only, or also elsewhere. */
export function useDeleteMessagesCb(conversationId: string | undefined): DeleteMessages | null {
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  const isCommunityAdmin = useWeAreCommunityAdminOrModerator(conversationId);
  const isGroupAdmin = useWeAreAdminWithKey(conversationId);
  if (!conversationId) return null;
  const weAreAdmin = !isLegacyGroup && (isCommunityAdmin || isGroupAdmin);
  return async (messageIds, dataAttachmentIndex) => {
    const conversation = ConvoHub.use().get(conversationId);
    const messages = await StoredMessages.getMessagesById([messageIds].flat().filter(Boolean));
    const own = messages.filter(message => message.getConversationId() === conversationId);
    if (!conversation || own.length === 0) return;
    askHowFar({ conversation, messages: own, weAreAdmin, dataAttachmentIndex });
  };
}

interface Question {
  conversation: ConversationModel;
  messages: MessageModel[];
  weAreAdmin: boolean;
  dataAttachmentIndex: number | null;
}

function askHowFar(question: Question): void {
  const { conversation, messages } = question;
  const isMe = conversation.isMe();
  const further: DeletionType = isMe ? 'deleteMessageDevicesAll' : 'deleteMessageEveryone';
  const canGoFurther = canDeleteEverywhere(question);
  confirmFirst({
    ...describe(question),
    quote: messages.length === 1 ? messages[0].getNotificationText() : undefined,
    warningMessage: canGoFurther
      ? undefined
      : {
          token: isMe ? 'deleteMessageNoteToSelfWarning' : 'deleteMessageWarning',
          count: messages.length,
        },
    radioOptions: {
      items: [
        { value: 'deleteMessageDeviceOnly', label: tr('deleteMessageDeviceOnly') },
        { value: further, label: tr(further), disabled: !canGoFurther },
      ],
      // In Note to Self, undefined selects the first option: deleting on this device only.
      defaultSelectedValue: isMe ? undefined : further,
    },
    okText: { token: 'delete' },
    conversationId: conversation.id,
    onClickOk: chosen => doDeleteSelectedMessages(conversation, messages, chosen as DeletionType),
  });
}

export function canDeleteEverywhere({ conversation, messages, weAreAdmin }: Question): boolean {
  // We can't send a deletion to contacts whom we know only by a blinded id. It would be sent from our account
  // id, which they don't know.
  if (conversation.isPrivate() && !PubKey.is05Pubkey(conversation.id)) return false;
  return messages.every(message => {
    const author = message.getSource();
    const isNobodys =
      message.isControlMessage() || message.isMarkedAsDeleted() || message.isUnsupportedMessage();
    if (conversation.isPrivate() && wentThroughInbox(message)) return false;
    return !isNobodys && (weAreAdmin || !author || isUsAnyTolvanFromCache(author));
  });
}

/**
 * Returns true if the message was sent through the inbox of a community before the receiver accepted us. Such
 * messages have no hash, so the receiver would ignore a request to delete them.
 */
function wentThroughInbox(message: MessageModel): boolean {
  return !message.getMessageHash() && !message.isBeingSent() && !message.hasErrors();
}

/**
 * Returns the title and the text of the question. If the menu was opened on a file, the text says that all
 * files of the message are deleted.
 */
function describe({
  messages,
  dataAttachmentIndex,
}: Question): Pick<ConfirmModalState, 'title' | 'i18nMessage'> {
  const [first] = messages;
  if (messages.length === 1 && first.hasAttachments() && dataAttachmentIndex !== null) {
    const count = first.getAttachments()?.length ?? 1;
    return {
      title: { token: 'deleteAttachments', count },
      i18nMessage: { token: 'deleteAttachmentsDescription', count },
    };
  }
  const count = messages.length;
  return {
    title: { token: 'deleteMessage', count },
    i18nMessage: { token: 'deleteMessageConfirm', count },
  };
}
