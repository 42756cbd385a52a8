/*
 * Offers deletion of the selected messages and handles the keyboard while the selection lasts. The
 * focus trap spans two separate elements, the bar and the messages area. One key listener on the
 * window either moves the focus between messages or calls the same functions as the two buttons.
 * The selected ids come from the store, and closing means resetting them there.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { resetSelectedMessageIds } from '../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { VessaButton, VessaButtonShape } from '../../../ui/buttons/VessaButton';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { isBackspace, isDeleteKey, isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../ui/keyboard/keys';
import { VessaFocusTrap } from '../../../ui/VessaFocusTrap';
import { useDeleteMessagesCb } from '../../actions/delete_messages/delete_messages';
import { useIsMainScreenFree } from '../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import {
  getMessageElementId,
  getMessageElements,
  messagesArea,
} from '../timeline/message_elements';
import styles from './header.module.css';

/**
 * Other keys give undefined. No step is 0, so a plain truth check tells the arrow keys from the
 * rest.
 */
const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * The bar with the actions for selected messages. Tab and the arrow keys also move to the messages, where
 * Enter and Space select more of them.
 */
export function SelectionOverlay() {
  const dispatch = useAppDispatch();
  const isFree = useIsMainScreenFree();
  const closeButton = useRef<HTMLButtonElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const [focusable, setFocusable] = useState<HTMLElement[]>([]);
  // The bar exists only after the first commit, so the first render passes an empty list to the
  // trap. A layout effect fills it before the browser paints. The filter drops the messages area
  // if it isn't found.
  useLayoutEffect(() => {
    setFocusable([bar.current, messagesArea()].filter(element => element !== null));
  }, []);
  const close = () => dispatch(resetSelectedMessageIds());
  const deleteMessages = useDeleteMessagesCb(useSelectedConversationKey());
  const selectedMessageIds = useAppSelector(state => state.conversations.selectedMessageIds);
  const askToDelete = () => void deleteMessages?.(selectedMessageIds, null);
  // Keys typed into an editable element are left alone, otherwise Backspace would ask to delete
  // messages instead of removing a character.
  useWindowKeyDown(event => {
    if (!isFree || isEditableTarget(event.target)) return;
    const step = STEPS[event.key];
    if (step) focusMessage(step, selectedMessageIds);
    else if (isEscapeKey(event)) close();
    else if (isBackspace(event) || isDeleteKey(event)) askToDelete();
    else return;
    // Reached only for handled keys: it keeps the arrows from scrolling as well. Tab, Enter and
    // Space return earlier and keep their default action.
    event.preventDefault();
  });
  return (
    <VessaFocusTrap
      focusTrapId="SelectionOverlay"
      containerElements={focusable}
      initialFocus={() => closeButton.current!}
      setReturnFocus={returnFocus}
      clickOutsideDeactivates={({ target }) => isEditableTarget(target)}
    >
      <div ref={bar} className={styles.selection}>
        <VessaLucideIconButton
          ref={closeButton}
          unicode={LUCIDE_ICONS_UNICODE.X}
          iconSize="large"
          ariaLabel={tr('close')}
          onClick={close}
        />
        <VessaButton
          text={tr('delete')}
          buttonColor={VessaButtonColor.Danger}
          buttonType={VessaButtonType.Solid}
          buttonShape={VessaButtonShape.Square}
          dataTestId="delete-selected-messages"
          onClick={askToDelete}
        />
      </div>
    </VessaFocusTrap>
  );
}

/**
 * Returns the focus without scrolling, because the user may have scrolled far away from the message where the
 * selection began.
 */
function returnFocus(previous: HTMLElement | SVGElement): false {
  // After a click on the close button the focus is outside both the messages and any text field,
  // so it goes back to the previous element. If the user has moved on to a text field, it stays
  // there. The result false tells the trap not to move the focus itself, which could scroll.
  const { activeElement } = document;
  const isLost = !messagesArea()?.contains(activeElement) && !isEditableTarget(activeElement);
  if (isLost) previous.focus({ preventScroll: true });
  return false;
}

/**
 * Moves the focus to the message above or below. Starts from the focused message or, if there is none, from
 * the one that was selected last.
 */
function focusMessage(step: number, selectedMessageIds: string[]): void {
  // A focused button inside a message counts as that message. From index 4, ArrowUp goes to 3. At
  // the ends nothing happens, since index -1 or one past the last gives undefined. If neither a
  // focused nor a selected message is found, the start is -1, so ArrowDown goes to index 0 and
  // ArrowUp does nothing.
  const area = messagesArea();
  if (!area) return;
  const messages = [...getMessageElements(area)];
  const focused = messages.findIndex(message => message.contains(document.activeElement));
  const selected = messages.findIndex(
    ({ id }) => id === getMessageElementId(selectedMessageIds.at(-1) ?? ''),
  );
  messages[(focused === -1 ? selected : focused) + step]?.focus();
}
