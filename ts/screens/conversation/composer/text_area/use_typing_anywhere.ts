import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useAppSelector } from '../../../../store/hooks';
import { isPrintableTypingEvent } from '../../../../ui/keyboard/key_predicates';
import { isEditableTarget, isPressable } from '../../../../ui/keyboard/keys';
import { useIsMainScreenFree } from '../../../common/keyboard/focus_scope';
import type { Editor } from '../input/editor';

/**
 * Adds typed characters to the draft if no text field has the focus, and neither a dialog nor another part of the
 * window is open in front of the chat or beside it.
 */
export function useTypingAnywhere(editor: RefObject<Editor | null>, isEnabled: boolean): void {
  const isFree = useIsMainScreenFree();
  const isAlone = useAppSelector(
    ({ section, conversations }) => !section.leftOverlayMode && !conversations.showRightPanel,
  );
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!isFree || !isAlone || !isPrintableTypingEvent(event) || !isMeantForNobody(event)) return;
    editor.current?.focus();
    // In a narrow window, a panel can cover the composer. Then the text field can't get the focus, and the
    // key press is ignored.
    if (!isEditableTarget(document.activeElement)) return;
    event.preventDefault();
    editor.current?.typeAtCaret(event.key);
  });
  useEffect(() => {
    if (!isEnabled) return undefined;
    const listener = (event: KeyboardEvent) => handle(event);
    document.addEventListener('keydown', listener, true);
    return () => document.removeEventListener('keydown', listener, true);
  }, [isEnabled]);
}

/**
 * Returns true if the focused element does not use the key. Text fields use all keys, and buttons use Space. A
 * search result whose chat is not open continues the search.
 */
function isMeantForNobody(event: KeyboardEvent): boolean {
  // `event.target` doesn't show the emoji panel's search field, which is in a shadow root.
  const target = event.composedPath()[0] as Element;
  if (target.closest('[data-search-results] [aria-current="false"]')) return false;
  return !isEditableTarget(target) && !(event.key === ' ' && isPressable(target));
}
