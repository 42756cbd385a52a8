import {
  isDeleteKey,
  isEnterKey,
  isEscapeKey,
  isSpaceKey,
} from '../../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../../ui/keyboard/keys';
import { useIsMainScreenFree } from '../../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';

interface RecorderKeys {
  onEnter: () => void;
  onSpace?: () => void;
  onDiscard: () => void;
}

/** Handles the key presses for the recorder, except in text fields and on buttons that use the same key. */
export function useRecorderKeys({ onEnter, onSpace, onDiscard }: RecorderKeys): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    const [target] = event.composedPath();
    if (!isFree || isEditableTarget(target)) return;
    const isOnButton = target instanceof Element && target.closest('button, [role]') !== null;
    const act = findAction(event, isOnButton);
    if (!act) return;
    event.preventDefault();
    act();
  });

  function findAction(event: KeyboardEvent, isOnButton: boolean) {
    if (isEscapeKey(event) || isDeleteKey(event)) return onDiscard;
    if (isOnButton) return undefined;
    return isEnterKey(event) ? onEnter : isSpaceKey(event) && onSpace;
  }
}
