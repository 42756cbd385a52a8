/*
 * Draws a quoted message as one button and turns its content into a single line. A notice of
 * deletion comes first, then the text, then a label for the file, and last an error text if there
 * is none of these. The parent decides what a click does, but while messages are being selected
 * the button has no handler of its own. `getShortenedFilename` also serves the file frames in the
 * attachments folder.
 */
import type { MouseEvent } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { GoogleChrome, MIME } from '../../../../messaging/attachments/content_types';
import { MessageDeletedType } from '../../../../shared/message_records';
import {
  useIsMessageSelectionMode,
  useSelectedConversationKey,
  useSelectedIsPublic,
} from '../../../../store/conversations/selected';
import { collapseString } from '../../../../util/string';
import { ContactName } from '../../../common/ContactName';
import { MessageBody } from '../../../common/message_text/MessageBody';
import { type QuotedFile, QuoteIconContainer } from './QuoteIconContainer';
import styles from './quote.module.css';

/**
 * Just the fields that the label depends on, so `describeFile` can be called without a thumbnail.
 */
type FileKind = Pick<NonNullable<QuotedFile>, 'contentType' | 'fileName' | 'isVoiceMessage'>;

interface QuoteProps {
  author?: string;
  text?: string;
  attachment?: QuotedFile;
  isDeleted?: MessageDeletedType;
  onClick?: (event: MouseEvent) => void;
}

/** A quoted message: its author, and its first line or the type of its file. */
export function Quote({ author, text, attachment, isDeleted, onClick }: QuoteProps) {
  const conversationId = useSelectedConversationKey();
  const isPublic = useSelectedIsPublic();
  const isSelecting = useIsMessageSelectionMode();
  // The label is computed for a file even if text or a notice of deletion is shown instead. The
  // icon of the file stays visible in these cases too.
  const label = attachment && describeFile(attachment);
  // Trimming matters for `describeText`: with a leading line break the first line would be empty,
  // and the error text would replace a text that exists.
  const shownText = text?.trim();
  return (
    <button
      type="button"
      className={attachment ? styles.quote : styles.quoteWithBar}
      onClick={isSelecting ? undefined : onClick}
    >
      {attachment && <QuoteIconContainer {...attachment} />}
      <span className={styles.texts}>
        {author && (
          <ContactName
            pubkey={author}
            contactNameContext="quote-author"
            conversationId={conversationId}
          />
        )}
        <span dir="auto" className={styles.line}>
          {!shownText && !isDeleted && label ? (
            label
          ) : (
            <MessageBody
              text={describeText(shownText, isDeleted)}
              disableRichContent
              disableJumbomoji
              isPublic={isPublic}
            />
          )}
        </span>
      </span>
    </button>
  );
}

/**
 * Returns the line that stands for the quoted text: "Hi\nBob" becomes "Hi…", "Hi" stays as it is,
 * and a missing text gives the error text. If the message is deleted, its text is ignored.
 */
export function describeText(
  text: string | undefined,
  isDeleted: MessageDeletedType | undefined,
): string {
  if (isDeleted) {
    const isGone = isDeleted === MessageDeletedType.deletedGlobally;
    return tr(isGone ? 'deleteMessageDeletedGlobally' : 'deleteMessageDeletedLocally');
  }
  const [line, ...others] = (text ?? '').split('\n');
  if (!line) return tr('messageErrorOriginal');
  return others.length > 0 ? `${line}…` : line;
}

export function describeFile({ contentType, fileName, isVoiceMessage }: FileKind): string {
  if (GoogleChrome.isVideoTypeSupported(contentType)) return tr('video');
  if (GoogleChrome.isImageTypeSupported(contentType)) return tr('image');
  // A type that is none of video, image and audio, or is missing, falls through to the shortened
  // file name, and without a name to the word for a document.
  if (MIME.isAudio(contentType)) return tr(isVoiceMessage ? 'messageVoice' : 'audio');
  return fileName ? getShortenedFilename(fileName) : tr('document');
}

export function getShortenedFilename(fileName: string): string {
  return collapseString(fileName, 15, 15, true);
}
