/*
 * Offers the download of files that are not there yet, and carries it out. The button takes its
 * wording from the first file, but the click works on the whole message, which `fetchFiles` loads
 * anew by its id. From there either the download is queued at once, or a dialog asks whether to
 * trust the sender first.
 */
import { tr } from '../../../../../localization/locale_tools';
import {
  isAudio,
  isImageAttachment,
  isVideoAttachment,
} from '../../../../../messaging/attachments/attachment';
import { queueAttachmentDownloads } from '../../../../../messaging/attachments/download_queue';
import { trustSender } from '../../../../../messaging/attachments/trust_sender';
import { ConvoHub } from '../../../../../messaging/conversations/registry';
import { StoredMessages } from '../../../../../messaging/messages/stored_messages';
import type { PropsForAttachment } from '../../../../../shared/attachment_records';
import { useMessageAttachments } from '../../../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../../ui/icons/LucideIcon';
import { log } from '../../../../../util/logger';
import { confirmFirst } from '../../../../actions/confirm';
import { runAction } from '../../../../actions/run_action';
import styles from './attachments.module.css';

/**
 * Shown in place of files that were not downloaded, because their sender is not trusted, or was not trusted
 * when they arrived. A click downloads them.
 */
export function ClickToTrustSender({ messageId }: { messageId: string }) {
  // Without attachments there is nothing to offer, so the button is left out.
  const [first] = useMessageAttachments(messageId) ?? [];
  if (!first) return null;
  return (
    <button
      ref={keepFocusInMessage}
      type="button"
      className={styles.pill}
      data-is-audio={isAudio([first]) || undefined}
      onClick={() => void runAction(() => fetchFiles(messageId))}
    >
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.IMAGE} iconSize="small" />
      {tr('attachmentsClickToDownload', { file_type: describeType(first) })}
    </button>
  );
}

/** If the button has the focus when the files replace it, moves the focus to the message. */
function keepFocusInMessage(button: HTMLElement | null) {
  // React runs this cleanup while the button is still in the document, so `activeElement` and
  // `closest` can still find it. After the removal the focus would be lost.
  return () => {
    if (document.activeElement === button) button?.closest('article')?.focus();
  };
}

function describeType(file: PropsForAttachment): string {
  // Images and videos share one word, so a picture is announced as media and a PDF as a file.
  const isMedia = isImageAttachment(file) || isVideoAttachment(file);
  const name = tr(isAudio([file]) ? 'audio' : isMedia ? 'media' : 'file');
  return name.toLocaleLowerCase();
}

async function fetchFiles(messageId: string): Promise<void> {
  const message = await StoredMessages.getMessageById(messageId);
  const sender = ConvoHub.use().get(message?.getSource() ?? '');
  // Both are needed below: the message for its files, the sender for the name in the dialog and
  // for `trustSender`. If either is missing, the click ends with a log entry and no notice to the
  // user.
  if (!message || !sender) {
    log.warn('message not found ClickToTrustSender');
    return;
  }
  // The sender is trusted by now, so no question is needed. The download is queued for the
  // conversation of the message, and for the sender if that conversation can't be found.
  if (message.isTrustedForAttachmentDownload()) {
    await queueAttachmentDownloads(message, message.getConversation() ?? sender);
    return;
  }
  // The dialog is not awaited, so this function ends before the user has answered. Nothing is
  // downloaded from here if the answer is no.
  confirmFirst({
    title: { token: 'attachmentsAutoDownloadModalTitle' },
    i18nMessage: {
      token: 'attachmentsAutoDownloadModalDescription',
      conversation_name: sender.getNicknameOrRealUsernameOrPlaceholder(),
    },
    okText: { token: 'yes' },
    okTheme: undefined,
    conversationId: message.getConversationId(),
    cancelText: { token: 'no' },
    // Uses the message and the sender loaded before the dialog opened; they are not looked up
    // again.
    onClickOk: () => trustSender(message, sender),
  });
}
