import {
  type CSSProperties,
  type ReactNode,
  type UIEvent,
  use,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { tr } from '../../localization/locale_tools';
import type { ModalSlotId } from '../../shared/dialogs';
import { focusVisibleDisabled } from '../buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';
import { isEscapeKey } from '../keyboard/key_predicates';
import { OverlayRootContext } from '../layout/OverlayRoot';
import { SpacerLG } from '../layout/Spacer';
import { useHTMLDirection } from '../layout/use_html_direction';
import { closeContextMenus } from '../menus/context_menus';
import { VessaFocusTrap } from '../VessaFocusTrap';
import { DialogStateContext, useIsTopModal } from './dialog_state';
import styles from './frame.module.css';
import {
  EmbeddedModalContext,
  IsModalScrolledContext,
  ModalHasActionButtonContext,
  ModalTitleIdContext,
  OnModalCloseContext,
} from './frame_contexts';

export enum WrapperModalWidth {
  narrow = '350px',
  normal = '420px',
  wide = '500px',
  debug = '75%',
}

interface VessaWrapperModalProps {
  /**
   * The dialog's slot in the store. With it, Escape closes this dialog only if no other one was opened after
   * it.
   */
  modalId?: ModalSlotId;
  /** Called for Escape, a click outside and the X. The caller has to close the dialog. */
  onClose?: () => void;
  headerChildren?: ReactNode;
  moveHeaderIntoScrollableBody?: boolean;
  children?: ReactNode;
  $flexGap?: CSSProperties['gap'];
  buttonChildren?: ReactNode;
  $contentMinWidth?: WrapperModalWidth | string;
  $contentMaxWidth?: WrapperModalWidth | string;
  /** If true, content that is taller than the panel scrolls. Otherwise it is cut. */
  shouldOverflow?: boolean;
  removeScrollbarGutter?: boolean;
  /** The panel's distance from the top of the window. */
  topAnchor?: 'center' | string;
  clickOutsideDeactivates?: boolean;
  allowOutsideClick?: boolean;
  showFloatingCloseButton?: boolean;
  modalDataTestId?: string;
  /** The name for screen readers, for dialogs without a title. */
  ariaLabel?: string;
  style?: CSSProperties;
}

/**
 * The frame of every dialog. The dialog lies above the page, or is a part of the page inside an
 * `EmbeddedModalContext`.
 */
export function VessaWrapperModal(props: VessaWrapperModalProps) {
  const { modalId, onClose, buttonChildren } = props;
  const [isScrolled, setIsScrolled] = useState(false);
  const titleId = useId();
  const Root = use(EmbeddedModalContext) ? EmbeddedRoot : OverlayRoot;
  useEscapeToClose(modalId, onClose);
  return (
    <EmbeddedModalContext value={false}>
      <IsModalScrolledContext value={isScrolled}>
        <ModalHasActionButtonContext value={Boolean(buttonChildren)}>
          <OnModalCloseContext value={onClose ?? null}>
            <ModalTitleIdContext value={titleId}>
              <Root
                {...props}
                titleId={titleId}
                onScroll={event => setIsScrolled(event.currentTarget.scrollTop !== 0)}
              />
            </ModalTitleIdContext>
          </OnModalCloseContext>
        </ModalHasActionButtonContext>
      </IsModalScrolledContext>
    </EmbeddedModalContext>
  );
}

type RootProps = VessaWrapperModalProps & {
  titleId: string;
  onScroll: (event: UIEvent) => void;
};

function OverlayRoot(props: RootProps) {
  const { allowOutsideClick, clickOutsideDeactivates = true, onClose, shouldOverflow } = props;
  const { $contentMinWidth, $contentMaxWidth, topAnchor = 'center' } = props;
  const [overlays, setOverlays] = useState<HTMLElement | null>(null);
  const panel = useRef<HTMLDivElement>(null);
  const { callButtons } = use(DialogStateContext);
  const isTopModal = useIsTopModal(props.modalId);
  // Close an open menu, which would cover the dialog and take its key presses.
  useEffect(closeContextMenus, []);
  const look: CSSProperties = {
    // A zoomed window may be narrower than the dialog.
    minWidth: `min(${$contentMinWidth ?? WrapperModalWidth.normal}, 100%)`,
    maxWidth: $contentMaxWidth ?? WrapperModalWidth.normal,
    ...(topAnchor !== 'center' && {
      position: 'absolute',
      top: topAnchor,
      maxHeight: `calc(var(--window-height, 100vh) - ${topAnchor} - max(${topAnchor}, var(--panel-margin)))`,
    }),
    ...props.style,
  };
  return (
    <VessaFocusTrap
      focusTrapId="VessaWrapperModal"
      allowOutsideClick={allowOutsideClick}
      // Keep the focus if a field has already taken it, for example by `autoFocus`.
      initialFocus={() =>
        panel.current?.contains(document.activeElement) ? undefined : panel.current!
      }
    >
      <div
        className={`modal ${styles.backdrop}`}
        role="dialog"
        aria-modal
        aria-label={props.ariaLabel}
        aria-labelledby={props.ariaLabel ? undefined : props.titleId}
        dir={useHTMLDirection()}
        data-overflow={shouldOverflow}
        data-testid={props.modalDataTestId}
        onMouseDown={event => {
          // Clicks in the dialog and its menus also arrive here, but with another target.
          const isOutside = event.target === event.currentTarget;
          if (clickOutsideDeactivates && isOutside) onClose?.();
        }}
      >
        <OverlayRootContext value={overlays}>
          <div
            ref={panel}
            className={`${styles.panel} ${focusVisibleDisabled}`}
            style={look}
            data-modal-id={props.modalId}
            tabIndex={-1}
          >
            <PanelContent {...props} />
            {props.showFloatingCloseButton && <FloatingCloseButton onClose={onClose} />}
          </div>
        </OverlayRootContext>
        {isTopModal && callButtons && <div className={styles.call}>{callButtons}</div>}
        <div ref={setOverlays} className={styles.overlays} />
      </div>
    </VessaFocusTrap>
  );
}

/**
 * The styles that a dialog sets are meant for an overlay. These override them if the dialog is a part of the
 * page.
 */
const EMBEDDED_LOOK: CSSProperties = {
  position: 'relative',
  top: 0,
  width: '100%',
  minWidth: 0,
  maxWidth: 'none',
  height: '100%',
  maxHeight: 'none',
  border: 'none',
  borderRadius: 0,
  backgroundColor: 'var(--zl-bg)',
  boxShadow: 'none',
  animation: 'none',
};

function EmbeddedRoot(props: RootProps) {
  return (
    <div
      className={styles.embeddedRoot}
      dir={useHTMLDirection()}
      data-testid={props.modalDataTestId}
    >
      <div
        className={styles.embeddedPanel}
        style={{ ...props.style, ...EMBEDDED_LOOK }}
        data-modal-id={props.modalId}
      >
        <PanelContent {...props} shouldOverflow />
      </div>
    </div>
  );
}

function PanelContent({
  headerChildren,
  moveHeaderIntoScrollableBody,
  children,
  $flexGap,
  buttonChildren,
  shouldOverflow,
  removeScrollbarGutter,
  titleId,
  onScroll,
}: RootProps) {
  return (
    <>
      {!moveHeaderIntoScrollableBody && headerChildren}
      <div
        className={styles.body}
        data-gutter={!removeScrollbarGutter}
        data-overflow={shouldOverflow}
        onScroll={onScroll}
      >
        {moveHeaderIntoScrollableBody && headerChildren}
        {/* In a dialog without a title, screen readers use the text as its name. */}
        <div
          id={headerChildren ? undefined : titleId}
          className={styles.content}
          style={{ gap: $flexGap }}
        >
          {children}
        </div>
        {buttonChildren ? <div className={styles.buttons}>{buttonChildren}</div> : <SpacerLG />}
      </div>
    </>
  );
}

function FloatingCloseButton({ onClose }: { onClose?: () => void }) {
  return (
    <div className={styles.floatingCloseButton}>
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.X}
        ariaLabel={tr('close')}
        iconSize="large"
        iconColor="var(--text-primary-color)"
        onClick={onClose}
      />
    </div>
  );
}

function useEscapeToClose(modalId?: ModalSlotId, onClose?: () => void) {
  const isTopModal = useIsTopModal(modalId);
  const { isCallRinging } = use(DialogStateContext);
  useEffect(() => {
    if (!isTopModal || isCallRinging || !onClose) return;
    const closeOnEscape = (event: KeyboardEvent) => {
      if (!isEscapeKey(event) || event.defaultPrevented || event.isComposing) return;
      // Each press of Escape must close only one dialog.
      event.preventDefault();
      onClose();
    };
    window.addEventListener('keydown', closeOnEscape);
    return () => window.removeEventListener('keydown', closeOnEscape);
  }, [isTopModal, isCallRinging, onClose]);
}
