/*
 * Decides how the files of a message are drawn. Files that still wait for a download, or for trust
 * in the sender, lead to the download button, placed over empty tiles where a grid would be.
 * Otherwise several files, or a single picture or video, go into `ImageGrid`, a single audio file
 * into the player, and any other file into a plain frame. Apart from the bare button, the results
 * are wrapped in `Media`, which adds highlight and menu button.
 */
import type { ReactNode } from 'react';
import {
  isAudio,
  isImageAttachment,
  isVideoAttachment,
  isVisualMedia,
} from '../../../../../messaging/attachments/attachment';
import type { PropsForAttachment } from '../../../../../shared/attachment_records';
import { useMessagePropsByMessageId } from '../../../../../store/messages/hooks';
import { saveFileOfMessage } from '../../../../actions/save_file';
import { useIsDetailMessageView } from '../../../../common/contexts';
import { AudioPlayerWithEncryptedFile } from '../../../media/AudioPlayerWithEncryptedFile';
import { EmptyImageGrid, ImageGrid } from '../../../media/ImageGrid';
import { BubbleChevron, hoverMenuCss } from '../../bubble/BubbleChevron';
import { MessageHighlighter } from '../MessageHighlighter';
import { useFlash } from '../use_flash';
import styles from './attachments.module.css';
import { ClickToTrustSender } from './ClickToTrustSender';
import { MessageGenericAttachment } from './MessageGenericAttachment';
import { showLightboxFromAttachmentProps } from './open_lightbox';

/** The files of a message, below its bubble. Only the bubble shows the time and the status of the message. */
export function MessageAttachment({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  const { attachments = [] } = message ?? {};
  const [first] = attachments;
  if (!message || !first) return null;
  const isMine = message.direction === 'outgoing';
  // More than one file is enough, whatever the types: two PDFs also go into the grid, where
  // `renderFile` draws them as tiles.
  const hasPictures =
    attachments.length > 1 || isImageAttachment(first) || isVideoAttachment(first);
  // One waiting file hides the others too: with three pictures of which one was not started, three
  // empty tiles and the button appear.
  if (!message.isTrustedForAttachmentDownload || attachments.some(isWaiting)) {
    const button = <ClickToTrustSender messageId={messageId} />;
    if (!hasPictures || isDetailView) return button;
    return (
      <Media messageId={messageId} isMine={isMine} onMedia>
        <EmptyImageGrid count={attachments.length} />
        <div className={styles.onPictures}>{button}</div>
      </Media>
    );
  }
  // `indexOf` compares by identity, so `one` must be an object of this very array; a copy would
  // give -1. A file without a path can't be saved and gets no handler, which makes its frame a
  // plain element instead of a button.
  const save = (one: PropsForAttachment) =>
    one.path ? () => saveFileOfMessage(message, attachments.indexOf(one)) : undefined;
  if (hasPictures) {
    // The detail view gets no grid from here, though the download button above does appear in it.
    if (isDetailView) return null;
    const show = (one: PropsForAttachment) => void showLightboxFromAttachmentProps(messageId, one);
    return (
      <Media messageId={messageId} isMine={isMine} onMedia>
        <ImageGrid
          attachments={attachments}
          onClickAttachment={show}
          renderFile={one => (
            <MessageGenericAttachment
              attachment={one}
              isMine={isMine}
              isTile
              onClick={isVisualMedia(one) && one.path ? () => show(one) : save(one)}
            />
          )}
        />
      </Media>
    );
  }
  // Serves twice: as the whole content for a file that isn't audio or has no URL yet, and as the
  // fallback of the audio player.
  const file = (
    <MessageGenericAttachment attachment={first} isMine={isMine} onClick={save(first)} />
  );
  return (
    <Media messageId={messageId} isMine={isMine}>
      {isAudio([first]) && first.url ? (
        <AudioPlayerWithEncryptedFile
          src={first.url}
          contentType={first.contentType ?? ''}
          messageId={messageId}
          fallback={file}
        />
      ) : (
        file
      )}
    </Media>
  );
}

/** Returns true for a file whose download has not been started. */
function isWaiting({ path, pending, error }: PropsForAttachment): boolean {
  // A running or failed download doesn't count as waiting. Such a file keeps its normal place,
  // where its frame can show a spinner or the notice that it expired, and the download button
  // doesn't come back.
  return path === undefined && !pending && !error;
}

interface MediaProps {
  messageId: string;
  isMine: boolean;
  /**
   * Set for the grid and its empty tiles. It selects the style of the wrapper and is passed on to
   * the menu button.
   */
  onMedia?: boolean;
  children: ReactNode;
}

/**
 * The frame around the files. It flashes when the user jumps to the message, and leaves out the
 * menu button in the detail view.
 */
function Media({ messageId, isMine, onMedia, children }: MediaProps) {
  const highlight = useFlash(messageId);
  const isDetailView = useIsDetailMessageView();
  return (
    <MessageHighlighter
      highlight={highlight}
      className={`zl-media ${hoverMenuCss} ${onMedia ? styles.pictures : styles.media}`}
      // A double click on a file must not start a reply, as it does elsewhere on a message.
      onDoubleClick={event => event.stopPropagation()}
    >
      {!isDetailView && <BubbleChevron mine={isMine} onMedia={onMedia} />}
      {children}
    </MessageHighlighter>
  );
}
