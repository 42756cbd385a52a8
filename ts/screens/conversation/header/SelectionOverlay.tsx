import { useRef } from 'react';
import { tr } from '../../../localization/locale_tools';
import { resetSelectedMessageIds } from '../../../store/conversations/slice';
import { getAppDispatch } from '../../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { VessaFocusTrap } from '../../../ui/VessaFocusTrap';
import { useIsMainScreenFree } from '../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import styles from './header.module.css';

/** What can be done with the messages that are selected. */
export function SelectionOverlay() {
  const dispatch = getAppDispatch();
  const isFree = useIsMainScreenFree();
  const closeButton = useRef<HTMLButtonElement>(null);
  const close = () => dispatch(resetSelectedMessageIds());
  useWindowKeyDown(event => {
    if (!isFree || !isEscapeKey(event)) return;
    event.preventDefault();
    close();
  });
  return (
    <VessaFocusTrap focusTrapId="SelectionOverlay" initialFocus={() => closeButton.current!}>
      <div className={styles.selection}>
        <VessaLucideIconButton
          ref={closeButton}
          unicode={LUCIDE_ICONS_UNICODE.X}
          iconSize="large"
          ariaLabel={tr('close')}
          onClick={close}
        />
      </div>
    </VessaFocusTrap>
  );
}
