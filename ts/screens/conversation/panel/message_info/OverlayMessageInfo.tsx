/*
 * Puts the details panel together for the message whose ID is in the store. The message itself
 * comes from the store, while its files and error are read asynchronously by useMessageInfo. The
 * index of the visible file is kept in the overlay mode, and the carousel, the file details and
 * the actions all get the same value, so they refer to the same file.
 */
import { useEffect } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { canDisplayImagePreview } from '../../../../messaging/attachments/attachment';
import { closeRightPanel } from '../../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../../store/hooks';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { getRightOverlayMode } from '../../../../store/section/selectors';
import { sectionActions } from '../../../../store/section/slice';
import { GenericReadableMessage } from '../../timeline/item/GenericReadableMessage';
import { Header, StyledScrollContainer } from '../parts';
import { AttachmentCarousel } from './AttachmentCarousel';
import { AttachmentInfo } from './AttachmentInfo';
import { useMessageInfo } from './details';
import { MessageActions } from './MessageActions';
import { MessageInfo } from './MessageInfo';
import styles from './message_info.module.css';

/** The details of a message. Closes the panel when the message is removed. */
export function OverlayMessageInfo() {
  const dispatch = useAppDispatch();
  const messageId = useAppSelector(state => state.conversations.messageInfoId);
  const mode = useAppSelector(getRightOverlayMode);
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  const details = useMessageInfo(messageId);
  const isGone = !message;
  // Dispatching during render is not allowed, so the panel is closed in an effect. It also runs
  // when no message ID is set, because no message is found then.
  useEffect(() => {
    if (isGone) dispatch(closeRightPanel());
  }, [isGone, dispatch]);
  // While the details are still loading, nothing is drawn but the panel stays open, since isGone
  // depends on the message alone.
  if (!messageId || !message || !details || !mode) return null;

  const { attachments, errors } = details;
  // The stored index can be too high if the list is shorter now: index 2 with two files becomes 1.
  // Without files the result is -1, so AttachmentInfo is left out and MessageActions finds nothing
  // to save.
  const visibleIndex = Math.min(mode.params?.visibleAttachmentIndex ?? 0, attachments.length - 1);
  // With a carousel, the copy of the message is shown only if it adds a text or a quote; otherwise
  // the picture would appear twice. The copy is inert, so its links and buttons can't be used from
  // here.
  const hasCarousel = canDisplayImagePreview(attachments);
  // Replaces the whole mode, so the message ID has to be passed again. The next render reads the
  // new index from the store.
  const move = (visibleAttachmentIndex: number) =>
    dispatch(
      sectionActions.setRightOverlayMode({
        type: 'message_info',
        params: { messageId, visibleAttachmentIndex },
      }),
    );
  return (
    <StyledScrollContainer>
      <Header title={tr('messageInfo')} />
      {(!hasCarousel || message.text || message.quote) && (
        <div className={styles.copy} inert>
          <GenericReadableMessage messageId={messageId} />
        </div>
      )}
      {hasCarousel && (
        <AttachmentCarousel
          messageId={messageId}
          attachments={attachments}
          visibleIndex={visibleIndex}
          onMove={move}
        />
      )}
      {attachments.length > 0 && <AttachmentInfo attachment={attachments[visibleIndex]} />}
      <MessageInfo messageId={messageId} errors={errors} />
      <MessageActions messageId={messageId} details={details} visibleIndex={visibleIndex} />
    </StyledScrollContainer>
  );
}
