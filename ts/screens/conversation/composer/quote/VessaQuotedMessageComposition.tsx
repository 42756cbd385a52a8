/*
 * Shows the quote that the store holds for the selected conversation, and nothing if there is
 * none. The close button and Escape both clear it by dispatching `quoteMessage(undefined)`, after
 * which the component disappears by itself. The second line is the first line of the quoted text,
 * or a label for the kind of message if there is no text.
 */
import { tr } from '../../../../localization/locale_tools';
import { GoogleChrome, MIME } from '../../../../messaging/attachments/content_types';
import type { QuotedMessageDraft } from '../../../../shared/message_records';
import { useIsMessageSelectionMode } from '../../../../store/conversations/selected';
import { quoteMessage } from '../../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../../store/hooks';
import { useMessageType } from '../../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { ContactName } from '../../../common/ContactName';
import { getAlt } from '../../../common/get_alt';
import { useEncryptedFileFetch } from '../../../common/hooks/use_encrypted_file_fetch';
import { useEscBlurThenHandler } from '../../../common/keyboard/use_esc_blur_then_handler';
import { MessageBody } from '../../../common/message_text/MessageBody';
import styles from './quote.module.css';

type QuotedFile = QuotedMessageDraft['attachments'][number];

export const useQuotedMessage = () =>
  useAppSelector(
    ({ conversations: { selectedConversation, quotedMessageByConversation } }) =>
      quotedMessageByConversation[selectedConversation ?? ''],
  );

/** The message to which the user is replying. Also shown if that message is not loaded in the list. */
export function VessaQuotedMessageComposition() {
  const quote = useQuotedMessage();
  // `Quote` is a component of its own so that its hooks, including the one for Escape, are only
  // active while a quote is shown.
  return quote ? <Quote {...quote} /> : null;
}

/**
 * Only the first attachment is shown. `file` is undefined if the message had none.
 */
function Quote({ author, text, attachments: [file], convoId, id }: QuotedMessageDraft) {
  const dispatch = useAppDispatch();
  const isSelecting = useIsMessageSelectionMode();
  // Text that consists only of spaces or newlines becomes empty here, so the label is shown
  // instead. Trimming also ensures that `FirstLine` doesn't start with an empty line.
  const shownText = text?.trim();
  const drop = () => dispatch(quoteMessage(undefined));
  useEscBlurThenHandler(() => {
    // Escape ends the selection of messages first.
    if (isSelecting) return false;
    drop();
    return true;
  });
  return (
    <div className={styles.quote} data-testid="quote-composition">
      {file ? <Picture {...file} /> : <div className={styles.mark} />}
      <div className={styles.texts}>
        <ContactName
          pubkey={author}
          conversationId={convoId}
          contactNameContext="quoted-message-composition"
        />
        <div className={styles.subtitle}>
          {shownText ? <FirstLine text={shownText} /> : <Label file={file} messageId={id} />}
        </div>
      </div>
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.X}
        iconSize="medium"
        iconColor="var(--chat-buttons-icon-color)"
        ariaLabel={tr('close')}
        onClick={drop}
      />
    </div>
  );
}

function FirstLine({ text }: { text: string }) {
  // The ellipsis tells that lines were left out: "Hi\nthere" is shown as "Hi…", but "Hi" stays as
  // it is.
  const [line, ...others] = text.split('\n');
  return (
    <MessageBody text={others.length > 0 ? `${line}…` : line} disableRichContent disableJumbomoji />
  );
}

function Label({ file, messageId }: { file?: QuotedFile; messageId: string }) {
  // Checked before the file, because an invitation without an attachment would otherwise get the
  // text for a missing original.
  const isInvitation = useMessageType(messageId) === 'community-invitation';
  if (isInvitation) return tr('communityInvitation');
  if (!file) return tr('messageErrorOriginal');
  if (MIME.isAudio(file.contentType)) return tr('audio');
  // Videos and images need a thumbnail to be named as such. Without one, a file with a video type
  // falls through to "document", while audio is recognized by its type alone.
  if (file.thumbnail && GoogleChrome.isVideoTypeSupported(file.contentType)) return tr('video');
  if (file.thumbnail && GoogleChrome.isImageTypeSupported(file.contentType)) return tr('image');
  return tr('document');
}

/**
 * Draws an icon for audio and the thumbnail once it has a URL. For other files without a
 * thumbnail, the frame stays empty but keeps its place beside the text.
 */
function Picture({ contentType, thumbnail }: QuotedFile) {
  const { urlToLoad } = useEncryptedFileFetch(thumbnail?.objectUrl ?? '', 'image/webp', false);
  return (
    <div className={styles.picture}>
      {MIME.isAudio(contentType) && (
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.MIC} iconSize="huge" />
      )}
      {urlToLoad && <img src={urlToLoad} alt={getAlt({ contentType })} draggable={false} />}
    </div>
  );
}
