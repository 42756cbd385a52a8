import { type KeyboardEvent, type MouseEvent, memo, useCallback } from 'react';
import { useStore } from 'react-redux';
import {
  setFocusedMessageId,
  toggleSelectedMessageId,
} from '../../../../store/conversations/slice';
import { getAppDispatch, useAppSelector } from '../../../../store/hooks';
import {
  useFirstMessageOfSeries,
  useMessageDirection,
  useMessageIsControlMessage,
  useMessageSelected,
} from '../../../../store/messages/hooks';
import type { InboxStore } from '../../../../store/store';
import { isButtonClickKey } from '../../../../ui/keyboard/key_predicates';
import { useMessageReply } from '../../../actions/messages';
import { MessageMenuOpenerContext } from '../bubble/menu_opener';
import { openMessageMenu } from '../menu/open_menu';
import { getMessageElementId, MESSAGE_CLASS } from '../message_elements';
import { GenericReadableMessage } from './GenericReadableMessage';
import styles from './item.module.css';
import { MessageStatus } from './Status';

/** One message in the list, which answers mouse and keys. It is drawn anew only when it has changed itself. */
export const GenericReadableInteractableMessage = memo(function GenericReadableInteractableMessage({
  messageId,
}: {
  messageId: string;
}) {
  const dispatch = getAppDispatch();
  const store = useStore() as InboxStore;
  const direction = useMessageDirection(messageId);
  const isControlMessage = useMessageIsControlMessage(messageId);
  const isFirst = useFirstMessageOfSeries(messageId);
  const isSelected = useMessageSelected(messageId);
  const isSelecting = useAppSelector(state => state.conversations.selectedMessageIds.length > 0);
  const reply = useMessageReply(messageId);
  const openMenu = useCallback(
    (event: MouseEvent | KeyboardEvent, place?: Element, edge?: 'top' | 'bottom') =>
      openMessageMenu({ store, messageId, event, place, edge }),
    [store, messageId],
  );
  const openMenuAtChevron = useCallback(
    (event: MouseEvent) => openMenu(event, event.currentTarget, 'bottom'),
    [openMenu],
  );
  if (!direction) return null;

  const classNames = [
    MESSAGE_CLASS,
    styles.item,
    isControlMessage ? styles.control : styles[direction],
    isSelected && 'message-selected',
  ];
  return (
    <>
      {isFirst && <div className={styles.gap} />}
      {/* biome-ignore lint/a11y/useSemanticElements: it holds buttons and links of its own */}
      <div
        id={getMessageElementId(messageId)}
        role="button"
        tabIndex={0}
        className={classNames.filter(Boolean).join(' ')}
        onFocus={() => dispatch(setFocusedMessageId(messageId))}
        onBlur={() => dispatch(setFocusedMessageId(null))}
        onContextMenu={openMenu}
        onClickCapture={event => {
          if (!isSelecting) return;
          event.preventDefault();
          event.stopPropagation();
          dispatch(toggleSelectedMessageId(messageId));
        }}
        onDoubleClick={event => {
          if (isSelecting || !reply || window.getSelection()?.toString().trim()) return;
          event.preventDefault();
          reply();
        }}
        onKeyDown={event => {
          const isOwn = event.target === event.currentTarget;
          if (isOwn && isButtonClickKey(event)) openMenu(event, event.currentTarget, 'top');
        }}
      >
        <MessageMenuOpenerContext value={openMenuAtChevron}>
          <GenericReadableMessage messageId={messageId} />
        </MessageMenuOpenerContext>
        <MessageStatus messageId={messageId} />
      </div>
    </>
  );
});
