import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { useIsMainScreenFree } from './focus_scope';
import { useWindowKeyDown } from './use_window_key_down';

/** Escape first leaves a text field, and only then closes. The handler says whether it had something to close. */
export function useEscBlurThenHandler(handler: () => boolean): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    if (!isFree || !isEscapeKey(event)) return;
    // the composer may have taken the focus since
    const { target } = event;
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (isField) target.blur();
    if (!isField && !handler()) return;
    event.preventDefault();
    event.stopPropagation();
  });
}
