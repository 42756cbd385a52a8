import type { ReactNode } from 'react';
import { tr } from '../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';
import { SpacerLG } from '../layout/Spacer';
import styles from './frame.module.css';
import {
  useIsModalScrolled,
  useModalHasActionButtonContext,
  useModalTitleId,
  useOnModalClose,
} from './frame_contexts';

interface ModalBasicHeaderProps {
  title: ReactNode;
  showExitIcon?: boolean;
  extraLeftButton?: ReactNode;
  extraRightButton?: ReactNode;
  bigHeader?: boolean;
  /** Places the header over the top of the body. It is transparent until the body is scrolled. */
  floatingHeader?: boolean;
}

/** Used instead of an `h1` element, whose default style would have to be reset. */
const HEADING = { role: 'heading', 'aria-level': 1 };

export function ModalBasicHeader({
  title,
  showExitIcon = false,
  extraLeftButton,
  extraRightButton,
  bigHeader = false,
  floatingHeader = false,
}: ModalBasicHeaderProps) {
  const hasActions = useModalHasActionButtonContext();
  const close = useOnModalClose();
  // Fill the side with fewer buttons, so that a long title does not get too close to the edge.
  const excess =
    Number(Boolean(extraRightButton)) + Number(showExitIcon) - Number(Boolean(extraLeftButton));
  const hasControl = showExitIcon || Boolean(extraLeftButton) || hasActions;
  return (
    <div
      className={styles.header}
      data-floating={floatingHeader}
      data-scrolled={useIsModalScrolled()}
    >
      <div className={styles.headerSide}>
        {extraLeftButton}
        <Spacers count={excess} />
      </div>
      <div
        id={useModalTitleId()}
        {...(title && HEADING)}
        className={styles.title}
        dir="auto"
        data-big={bigHeader}
        data-testid="modal-heading"
        // If the header has no buttons, the title can have the focus: the dialog may have nothing else to focus.
        tabIndex={hasControl ? undefined : 0}
      >
        {title}
      </div>
      <div className={styles.headerSide}>
        <Spacers count={-excess} />
        {extraRightButton}
        {showExitIcon && (
          <VessaLucideIconButton
            unicode={LUCIDE_ICONS_UNICODE.X}
            iconSize="huge"
            iconColor="var(--text-primary-color)"
            padding="0"
            margin="0 var(--margins-xs)"
            ariaLabel={tr('close')}
            dataTestId="modal-close-button"
            onClick={() => close?.()}
          />
        )}
      </div>
    </div>
  );
}

function Spacers({ count }: { count: number }) {
  return (
    <>
      {count > 0 && <SpacerLG />}
      {count > 1 && <SpacerLG />}
    </>
  );
}
