import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { openWhenCreated } from '../../../store/conversations/open_conversation';
import { useAppDispatch } from '../../../store/hooks';
import { getState } from '../../../store/page_store';
import { sectionActions } from '../../../store/section/slice';
import { isEditableTarget } from '../../../ui/keyboard/keys';

const getOverlay = () => getState()?.section.leftOverlayMode;

/**
 * For the overlays that create a chat. `start` closes the overlay once the chat exists. Until then, the form is
 * disabled but has the focus, so what the user types is meant for the new chat.
 */
export function useStartingChat() {
  const dispatch = useAppDispatch();
  const [isStarting, setIsStarting] = useState(false);
  const form = useRef<HTMLDivElement>(null);
  const isAwaited = () =>
    Boolean(form.current?.contains(document.activeElement)) &&
    !isEditableTarget(document.activeElement);
  /** `create` resolves to the id of the chat, or to undefined if it has failed. */
  const start = async (create: () => Promise<string | undefined>) => {
    const overlay = getOverlay();
    flushSync(() => setIsStarting(true));
    form.current?.focus({ preventScroll: true });
    try {
      const isCreated = await openWhenCreated(create, isAwaited);
      if (isCreated && getOverlay() === overlay) dispatch(sectionActions.resetLeftOverlayMode());
    } finally {
      // The field gets the focus back if nothing else has it.
      form.current?.blur();
      setIsStarting(false);
    }
  };
  return { isStarting, start, formProps: { ref: form, tabIndex: -1 } };
}
