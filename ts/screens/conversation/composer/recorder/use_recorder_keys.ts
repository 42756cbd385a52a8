/*
 * Maps key presses on the whole window to the callbacks of the recorder. A press must first pass
 * the checks on screen, selection mode and focus; then findAction picks a callback, and only a
 * press that has one loses its default effect.
 */
import { useIsMessageSelectionMode } from '../../../../store/conversations/selected';
import { useAppSelector } from '../../../../store/hooks';
import {
  isDeleteKey,
  isEnterKey,
  isEscapeKey,
  isSpaceKey,
} from '../../../../ui/keyboard/key_predicates';
import { isPressable } from '../../../../ui/keyboard/keys';
import { useIsMainScreenFree } from '../../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';
import { useQuotedMessage } from '../quote/VessaQuotedMessageComposition';
import styles from './recorder.module.css';

interface RecorderKeys {
  onEnter: () => void;
  onSpace?: () => void;
  onDiscard: () => void;
}

/**
 * Handles the key presses for the recorder, unless they are meant for something that was opened later, such as a
 * reply, the selection of messages or "New chat".
 */
export function useRecorderKeys({ onEnter, onSpace, onDiscard }: RecorderKeys): void {
  const isFree = useIsMainScreenFree();
  const isSelecting = useIsMessageSelectionMode();
  const isListCovered = useAppSelector(state => state.section.leftOverlayMode !== undefined);
  const isReply = useQuotedMessage() !== undefined;
  useWindowKeyDown(event => {
    const target = event.composedPath()[0] as Element;
    const isInRecorder = target.closest(`.${styles.recorder}`) !== null;
    // With the focus on no element, the target is the body. Such a press counts as ours too,
    // unless an overlay lies over the chat list.
    const isOurs = isInRecorder || (target === document.body && !isListCovered);
    const act = isFree && !isSelecting && isOurs && findAction(event, isPressable(target));
    if (!act) return;
    event.preventDefault();
    act();
  });

  function findAction(event: KeyboardEvent, isOnButton: boolean) {
    if (isDeleteKey(event)) return onDiscard;
    // Escape drops the reply first.
    if (isEscapeKey(event)) return isReply ? undefined : onDiscard;
    // A focused button keeps Enter and Space: Enter on the trash button must discard the note, not
    // send it. Delete and Escape are handled above, so they work there too.
    if (isOnButton) return undefined;
    // Without onSpace, as during a recording, the result is falsy and Space keeps its default
    // effect.
    return isEnterKey(event) ? onEnter : isSpaceKey(event) && onSpace;
  }
}
