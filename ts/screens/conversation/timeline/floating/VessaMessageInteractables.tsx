import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { listen } from '../../../../shared/events';
import { useSelectedHasReactions } from '../../../../store/conversations/selected';
import { setReactionBarTriggerPosition } from '../../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../../store/hooks';
import { getState } from '../../../../store/page_store';
import { isEditableTarget } from '../../../../ui/keyboard/keys';
import { AtOverlayRoot, OverlayRootContext } from '../../../../ui/layout/OverlayRoot';
import { closeContextMenus } from '../../../../ui/menus/context_menus';
import { getTriggerPosition, type TriggerPosition } from '../../../../ui/popover/trigger_position';
import { VessaFocusTrap } from '../../../../ui/VessaFocusTrap';
import { useMessageReact } from '../../../actions/messages';
import { MessageContextMenu } from '../menu/MessageContextMenu';
import { messageContextMenuID } from '../menu/show_message_context_menu';
import { findMessageElement } from '../message_elements';
import { useReactionBarShortcut } from './reaction_bar_shortcut';
import { VessaEmojiPanelPopover } from './VessaEmojiPanelPopover';
import { VessaEmojiReactBarPopover } from './VessaEmojiReactBarPopover';

/** The context menu, the reaction bar and the emoji panel of the message that the user acts on. */
export function VessaMessageInteractables() {
  const dispatch = useAppDispatch();
  const messageId = useAppSelector(state => state.conversations.interactableMessageId) ?? undefined;
  const barTrigger = useAppSelector(state => state.conversations.reactionBarTriggerPosition);
  const [panelTrigger, setPanelTrigger] = useState<TriggerPosition | null>(null);
  const [root, setRoot] = useState<HTMLElement | null>(null);
  const firstEmoji = useRef<HTMLDivElement>(null);
  const plusButton = useRef<HTMLButtonElement>(null);

  const hasReactions = useSelectedHasReactions();
  const react = useMessageReact(messageId);
  const reactable = hasReactions && react ? messageId : undefined;
  const isBarShown = Boolean(reactable && barTrigger);
  const closeBar = () => dispatch(setReactionBarTriggerPosition(null));
  // Don't show the bar later, when the message has been sent. It would take the focus from the menu.
  useEffect(() => {
    if (barTrigger && !reactable) dispatch(setReactionBarTriggerPosition(null));
  }, [barTrigger, reactable, dispatch]);
  useReactionBarShortcut();
  // The panel would cover the buttons of a call that the user has just accepted.
  useEffect(() => listen('conversationToOpen', () => setPanelTrigger(null)), []);
  useMark(isBarShown ? messageId : undefined);

  return (
    <>
      <AtOverlayRoot>
        <VessaFocusTrap
          focusTrapId="VessaMessageInteractables"
          active={isBarShown}
          initialFocus={() => firstEmoji.current!}
          // If the user has started to type, the focus is in the composer and stays there.
          setReturnFocus={previous =>
            !isEditableTarget(document.activeElement) && (findInteractable() ?? previous)
          }
          preventScroll
          escapeDeactivates
          clickOutsideDeactivates
          onDeactivate={closeBar}
        >
          <div ref={setRoot} />
          {root && (
            <OverlayRootContext value={root}>
              <MessageContextMenu
                messageId={messageId}
                contextMenuId={messageContextMenuID}
                hasBarBeside={isBarShown}
                onHide={closeBar}
                onClickCapture={closeBar}
              />
              {reactable && barTrigger && (
                <VessaEmojiReactBarPopover
                  messageId={reactable}
                  triggerPosition={barTrigger}
                  reactBarFirstEmojiRef={firstEmoji}
                  emojiPanelTriggerRef={plusButton}
                  onPlusButtonClick={() => {
                    // Read the button's position before closing the bar, which removes the button.
                    setPanelTrigger(getTriggerPosition(plusButton));
                    closeBar();
                    closeContextMenus();
                  }}
                  onAfterEmojiClick={() => {
                    closeBar();
                    closeContextMenus();
                  }}
                />
              )}
            </OverlayRootContext>
          )}
        </VessaFocusTrap>
      </AtOverlayRoot>
      {reactable && panelTrigger && (
        <VessaEmojiPanelPopover
          triggerPosition={panelTrigger}
          onEmojiClick={emoji => {
            setPanelTrigger(null);
            void react?.(emoji);
          }}
          onClose={() => {
            setPanelTrigger(null);
            findMessageElement(reactable)?.focus({ preventScroll: true });
          }}
        />
      )}
    </>
  );
}

/**
 * Returns the element of the message that the user acts on. The id can't be an argument, because the focus
 * trap always calls the function of the first render.
 */
function findInteractable(): HTMLElement | null {
  const id = getState()?.conversations.interactableMessageId;
  return id ? findMessageElement(id) : null;
}

/** Marks the message whose reaction bar is open, if the user works with the keyboard. */
function useMark(messageId: string | undefined): void {
  useLayoutEffect(() => {
    const item = messageId && findMessageElement(messageId);
    if (!item || !document.activeElement?.matches(':focus-visible')) return undefined;
    item.dataset.marked = 'true';
    return () => {
      delete item.dataset.marked;
    };
  }, [messageId]);
}
