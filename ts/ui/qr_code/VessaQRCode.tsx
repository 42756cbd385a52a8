import { QRCodeSVG } from 'qrcode.react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useRef,
} from 'react';
import { tr } from '../../localization/locale_tools';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { focusVisibleDisabled } from '../buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { isEscapeKey } from '../keyboard/key_predicates';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';
import { AtOverlayRoot } from '../layout/OverlayRoot';
import { showContextMenu } from '../menus/context_menus';
import { Menu, VessaContextMenuContainer } from '../menus/Menu';
import { MenuItem } from '../menus/MenuItem';
import styles from './qr_code.module.css';
import { saveQRCodeAsPng } from './save_qr_code';

const CANVAS_SIDE = 1000;
const LOGO = { width: 250, height: 250, opacity: 1, excavate: true };
/**
 * The options for drawing the code. `minVersion` is its smallest size: in a smaller code, the logo would
 * cover more than the error correction can restore.
 */
const LOOK = {
  size: CANVAS_SIDE,
  level: 'Q',
  minVersion: 3,
  boostLevel: false,
  marginSize: 2,
} as const;
const MENU_ID = 'qr-code-menu-trigger-id';

interface VessaQRCodeProps {
  id: string;
  value: string;
  /** The width of the code in the normal view, in pixels. */
  size: number;
  backgroundColor: string;
  foregroundColor: string;
  /** The URL of an image for the centre. */
  logoImage?: string;
  /** True while the logo and the colours are being created. Hides the code. */
  loading: boolean;
  fullScreen: boolean;
  /** Called when the user clicks on the code. The caller has to flip `fullScreen`. */
  onToggleFullScreen: () => void;
  ariaLabel?: string;
  dataTestId?: string;
  /** `style` and `children` are ignored while the code fills the window. */
  style?: CSSProperties;
  /** Rendered over the code. */
  children?: ReactNode;
}

/** A QR code. A click enlarges it to the whole window, where it can be saved with a right click. */
export function VessaQRCode({
  value,
  size,
  logoImage,
  fullScreen,
  onToggleFullScreen,
  ariaLabel = 'QR code',
  dataTestId,
  children,
  ...props
}: VessaQRCodeProps) {
  const element = useRef<HTMLDivElement>(null);
  const colors = useLatestSettled(props);
  const toggle = (event: SyntheticEvent) => {
    event.preventDefault();
    onToggleFullScreen();
  };
  const toggleByButtonKey = createButtonOnKeyDownForClickEventHandler(toggle);
  useFocusAfterChange(element, fullScreen);
  const button = {
    ref: element,
    id: props.id,
    role: 'button',
    tabIndex: 0,
    'aria-label': ariaLabel,
    'data-testid': dataTestId,
    onClick: toggle,
    onKeyDown: toggleByButtonKey,
  };
  const code = { ...LOOK, value } as const;
  const opacity = props.loading ? 0 : 1;

  if (!fullScreen) {
    return (
      <div
        {...button}
        className={styles.code}
        style={{ width: size, height: size, opacity, ...props.style }}
      >
        <QRCodeSVG
          {...code}
          bgColor={colors.backgroundColor}
          fgColor={colors.foregroundColor}
          imageSettings={logoImage ? { ...LOGO, src: logoImage } : undefined}
        />
        {children}
      </div>
    );
  }
  const enlarged = {
    ...button,
    onKeyDown: (event: KeyboardEvent) => {
      if (!isEscapeKey(event)) return toggleByButtonKey(event);
      // Don't let Escape close the dialog below as well.
      event.stopPropagation();
      toggle(event);
    },
    onContextMenu: (event: MouseEvent) => {
      if (logoImage) showContextMenu({ id: MENU_ID, event });
    },
  };
  return (
    <AtOverlayRoot>
      <div
        {...enlarged}
        className={`${styles.fullScreen} ${focusVisibleDisabled}`}
        style={{ opacity }}
      >
        <QRCodeSVG {...code} bgColor="black" fgColor="white" />
      </div>
      <VessaContextMenuContainer>
        <Menu id={MENU_ID}>
          <MenuItem
            iconType={LUCIDE_ICONS_UNICODE.ARROW_DOWN_TO_LINE}
            onClick={() => {
              saveQRCodeAsPng(element, 'vessa-qr-code.png').catch(error => {
                log.error('could not save the QR code', error);
                ToastUtils.pushFailedToSaveFile();
              });
            }}
          >
            {tr('save')}
          </MenuItem>
        </Menu>
      </VessaContextMenuContainer>
    </AtOverlayRoot>
  );
}

/**
 * Moves the focus to the other view after switching between the normal and the full-screen one. They are
 * separate elements, so the focus would be lost.
 */
function useFocusAfterChange(element: RefObject<HTMLElement | null>, fullScreen: boolean) {
  const previous = useRef(fullScreen);
  useEffect(() => {
    if (previous.current !== fullScreen) element.current?.focus({ preventScroll: true });
    previous.current = fullScreen;
  }, [element, fullScreen]);
}

/** Returns the last complete colours while new ones are loading, to avoid flickering. */
function useLatestSettled(
  props: Pick<VessaQRCodeProps, 'backgroundColor' | 'foregroundColor' | 'loading'>,
) {
  const settled = useRef(props);
  if (!props.loading) settled.current = props;
  return settled.current;
}
