import { use } from 'react';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import styles from './bubble.module.css';
import { MessageMenuOpenerContext } from './menu_opener';

/** For whatever holds a chevron: it shows while the pointer is there. */
export const hoverMenuCss = styles.hoverMenu;

interface BubbleChevronProps {
  mine: boolean;
  onMedia?: boolean;
}

/** Opens the menu of a message. */
export function BubbleChevron({ mine, onMedia = false }: BubbleChevronProps) {
  const openMenu = use(MessageMenuOpenerContext);
  if (!openMenu) return null;
  const look = onMedia ? styles.chevronOnMedia : mine ? styles.chevronMine : styles.chevronTheirs;
  return (
    <button
      type="button"
      // the keyboard has Enter on the message itself
      tabIndex={-1}
      className={`zl-chevron ${styles.chevron} ${look}`}
      aria-label="Message options"
      title="Message options"
      // or the message around would take the press for its own
      onMouseDown={event => event.stopPropagation()}
      onClick={event => {
        event.preventDefault();
        event.stopPropagation();
        openMenu(event);
      }}
    >
      <ZeltoIcon icon="arrowDown" size={20} />
    </button>
  );
}
