import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isEditableTarget, isPressable } from '../../../../ui/keyboard/keys';
import { useIsMainScreenFree } from '../../../common/keyboard/focus_scope';
import type { Editor } from '../input/editor';

/** Whoever types while no text field has the focus writes into the open chat. */
export function useTypingAnywhere(editor: RefObject<Editor | null>, isEnabled: boolean): void {
  const isFree = useIsMainScreenFree();
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!isFree || !isPrintableTypingEvent(event) || !isMeantForNobody(event)) return;
    event.preventDefault();
    editor.current?.focus();
    editor.current?.typeAtCaret(event.key);
  });
  useEffect(() => {
    if (!isEnabled) return undefined;
    const listener = (event: KeyboardEvent) => handle(event);
    document.addEventListener('keydown', listener, true);
    return () => document.removeEventListener('keydown', listener, true);
  }, [isEnabled]);
}

export function isPrintableTypingEvent(event: KeyboardEvent): boolean {
  const { key, altKey, ctrlKey, metaKey, defaultPrevented } = event;
  return [...key].length === 1 && !altKey && !ctrlKey && !metaKey && !defaultPrevented;
}

/** Letters go to the draft from everywhere but text fields. Space also presses what has the focus. */
function isMeantForNobody(event: KeyboardEvent): boolean {
  // the emoji panel's search field is hidden in an element
  const [target] = event.composedPath();
  return !isEditableTarget(target) && !(event.key === ' ' && isPressable(target));
}
