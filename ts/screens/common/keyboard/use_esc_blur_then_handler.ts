import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { useIsMainScreenFree } from './focus_scope';
import { useWindowKeyDown } from './use_window_key_down';

/**
 * Escape takes the focus from a text field. If no text field has it, calls `handler`, which returns true if
 * it has closed something.
 */
export function useEscBlurThenHandler(handler: () => boolean): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    if (!isFree || !isEscapeKey(event)) return;
    // Check where the key was pressed, because another handler may have moved the focus since.
    const { target } = event;
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (isField) target.blur();
    if (!isField && !handler()) return;
    event.preventDefault();
    event.stopPropagation();
  });
}
