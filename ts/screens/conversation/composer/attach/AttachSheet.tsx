import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { ProductIconName } from '../../../../ui/icons/product_icons';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { moveFocusWithArrows } from '../../../../ui/keyboard/arrow_keys';
import { isEscapeKey } from '../../../../ui/keyboard/key_predicates';
import { useIsMainScreenFree } from '../../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';
import styles from './attach.module.css';

/** The first and last colour of each icon's gradient. */
export const ATTACH_GRADIENTS = {
  photos: ['#34D399', '#059669'],
  camera: ['#F472B6', '#DB2777'],
  document: ['#60A5FA', '#2563EB'],
} as const;

interface AttachSheetItem {
  icon: ProductIconName;
  label: string;
  gradient: readonly [string, string];
  onClick: () => void;
}

interface AttachSheetProps {
  items: AttachSheetItem[];
  onClose: () => void;
  /**
   * The button that opens and closes the sheet. Clicks outside the sheet close it as well, except those on
   * this button.
   */
  button: RefObject<HTMLElement | null>;
}

/** The menu for attaching something to a message. */
export function AttachSheet({ items, onClose, button }: AttachSheetProps) {
  const sheet = useRef<HTMLDivElement>(null);
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(
    event => {
      if (!isFree || !isEscapeKey(event)) return;
      event.preventDefault();
      onClose();
    },
    { isOnTop: true },
  );
  const closeFromOutside = useEffectEvent(({ target }: MouseEvent) => {
    const isInside = [sheet, button].some(ref => ref.current?.contains(target as Node));
    if (!isInside) onClose();
  });
  useEffect(() => {
    const listener = (event: MouseEvent) => closeFromOutside(event);
    document.addEventListener('mousedown', listener);
    return () => document.removeEventListener('mousedown', listener);
  }, []);
  useLayoutEffect(() => {
    const menu = sheet.current;
    const previous = document.activeElement as HTMLElement | null;
    menu?.querySelector('button')?.focus();
    return () => {
      if (menu?.contains(document.activeElement)) previous?.focus();
    };
  }, []);
  return (
    <div
      ref={sheet}
      role="menu"
      aria-label="Share"
      className={styles.sheet}
      onKeyDown={event => {
        // Tab closes the sheet, which returns the focus to where it was before. Then the browser moves it on
        // from there.
        if (event.key === 'Tab') flushSync(onClose);
        else moveFocusWithArrows(event);
      }}
    >
      <h2>Share</h2>
      <div className={styles.items}>
        {items.map(({ icon, label, gradient, onClick }) => (
          <button
            key={label}
            type="button"
            role="menuitem"
            className={styles.item}
            onClick={() => {
              // When the camera's dialog closes, it returns the focus to the element that had it before. So
              // close this sheet first, because its buttons will be gone by then.
              flushSync(onClose);
              onClick();
            }}
          >
            <span style={{ background: `linear-gradient(135deg, ${gradient.join()})` }}>
              <ZeltoIcon icon={icon} size={27} />
            </span>
            {label}
          </button>
        ))}
      </div>
    </div>
  );
}
