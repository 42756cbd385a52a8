import { use } from 'react';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import styles from './bubble.module.css';
import { MessageMenuOpenerContext } from './menu_opener';

/**
 * The class for an element that contains a `BubbleChevron`. Shows the button while the pointer is over the
 * element.
 */
export const hoverMenuCss = styles.hoverMenu;

interface BubbleChevronProps {
  mine: boolean;
  onMedia?: boolean;
}

/** The button with an arrow that opens the menu of a message. */
export function BubbleChevron({ mine, onMedia = false }: BubbleChevronProps) {
  const openMenu = use(MessageMenuOpenerContext);
  if (!openMenu) return null;
  const look = onMedia ? styles.chevronOnMedia : mine ? styles.chevronMine : styles.chevronTheirs;
  return (
    <button
      type="button"
      // The Tab key skips this button, since Enter on the message opens the same menu.
      tabIndex={-1}
      className={`zl-chevron ${styles.chevron} ${look}`}
      aria-label="Message options"
      title="Message options"
      // Keep the event from the elements around the button, which also react to a press.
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
