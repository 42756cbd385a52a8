/** Components that both the media view and the message details use. */
import type { ReactNode } from 'react';
import { closeRightPanel } from '../../../store/conversations/slice';
import { useAppDispatch } from '../../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { KbdShortcut } from '../../../ui/keyboard/shortcuts';
import { useKeyboardShortcut } from '../../common/keyboard/use_keyboard_shortcut';
import styles from './panel.module.css';

/** The title with a button that closes the panel, which Escape does as well. */
export function Header({ title }: { title: string }) {
  // The close button and the keyboard shortcut share one handler, so both ways of closing the
  // panel dispatch the same action and cannot drift apart.
  const dispatch = useAppDispatch();
  const close = () => dispatch(closeRightPanel());
  // Registered here rather than in the panel views, so a view that draws this header gets the
  // shortcut without any code of its own.
  useKeyboardShortcut({ shortcut: KbdShortcut.closeRightPanel, handler: close });
  return (
    <div className={styles.header} style={{ paddingTop: 'var(--margins-2xl)' }}>
      <div className={styles.headerContent}>
        <h2 className={styles.title} dir="auto">
          {title}
        </h2>
      </div>
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.X}
        iconSize="medium"
        ariaLabel="Close panel"
        dataTestId="close-right-panel"
        onClick={close}
      />
    </div>
  );
}

/**
 * The children sit in an inner column inside the scrolling element. A header that has to stay
 * outside the scrolled content must therefore be a sibling of this component and not one of its
 * children.
 */
export const StyledScrollContainer = ({ children }: { children: ReactNode }) => (
  <div className={styles.scrolling}>
    <div className={styles.column}>{children}</div>
  </div>
);
