import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { useIsMainScreenFree } from './focus_scope';
import { useWindowKeyDown } from './use_window_key_down';

/**
 * Escape leaves a focused text field, or else calls `handler`, which returns true if it has closed something.
 */
export function useEscBlurThenHandler(handler: () => boolean): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    if (!isFree || !isEscapeKey(event)) return;
    // Use the target of the event, since the composer may have the focus by now.
    const { target } = event;
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (isField) target.blur();
    if (!isField && !handler()) return;
    event.preventDefault();
    event.stopPropagation();
  });
}
