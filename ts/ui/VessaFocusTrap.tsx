import { FocusTrap } from 'focus-trap-react';
import {
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
  use,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { getFeatureFlag } from '../util/feature_flags';
import { log } from '../util/logger';
import { windowErrorFilters } from '../util/window_errors';
import { focusVisibleDisabled } from './buttons/focus_visible';
import { DialogStateContext } from './dialog/dialog_state';

type TrapOptions = NonNullable<ComponentProps<typeof FocusTrap>['focusTrapOptions']>;

interface Listeners {
  onActivate?: () => void;
  onPostActivate?: () => void;
  onDeactivate?: () => void;
}

interface VessaFocusTrapProps extends Omit<TrapOptions, keyof Listeners>, Listeners {
  /** Its name in the log. */
  focusTrapId: string;
  children: ReactNode;
  active?: boolean;
  containerDivStyle?: CSSProperties;
  /** In place of its children, all of whose content can have the focus. */
  containerElements?: HTMLElement[];
  /** The content may have nothing that takes the focus. */
  allowNoTabbableNodes?: boolean;
  suppressErrors?: boolean;
}

/** Part of the address of the library's script, which has a file of its own. */
const SCRIPT = 'focus-trap';

/** Keeps the keyboard's focus among its children. */
export function VessaFocusTrap({
  focusTrapId,
  children,
  active = true,
  allowOutsideClick = true,
  clickOutsideDeactivates = false,
  containerDivStyle,
  containerElements,
  allowNoTabbableNodes = false,
  suppressErrors = false,
  onActivate,
  onPostActivate,
  onDeactivate,
  ...options
}: VessaFocusTrapProps) {
  const container = useRef<HTMLDivElement>(null);
  const [placeholderTabIndex, setPlaceholderTabIndex] = useState(0);
  const { isCallRinging } = use(DialogStateContext);
  // the library keeps the functions that it is first given
  const listeners = useRef<Listeners>({});
  useLayoutEffect(() => {
    listeners.current = { onActivate, onPostActivate, onDeactivate };
  });
  useSilentErrors(active && (suppressErrors || allowNoTabbableNodes));
  const debug = (event: string) => {
    if (getFeatureFlag('debugFocusTrap')) log.debug(`[VessaFocusTrap] ${event} - ${focusTrapId}`);
  };

  return (
    <FocusTrap
      active={active}
      paused={isCallRinging}
      containerElements={containerElements}
      focusTrapOptions={{
        fallbackFocus: () => container.current!,
        // the key is the dialog's
        escapeDeactivates: false,
        ...options,
        allowOutsideClick,
        clickOutsideDeactivates,
        onActivate: () => {
          debug('onActivate');
          listeners.current.onActivate?.();
        },
        onPostActivate: () => {
          if (allowNoTabbableNodes) setPlaceholderTabIndex(-1);
          listeners.current.onPostActivate?.();
        },
        onDeactivate: () => {
          debug('onDeactivate');
          if (allowNoTabbableNodes) setPlaceholderTabIndex(0);
          listeners.current.onDeactivate?.();
        },
      }}
    >
      <div ref={container} className={focusVisibleDisabled} style={containerDivStyle} tabIndex={-1}>
        {allowNoTabbableNodes && <div tabIndex={placeholderTabIndex} />}
        {children}
      </div>
    </FocusTrap>
  );
}

function useSilentErrors(isSilent: boolean) {
  useEffect(() => {
    if (!isSilent) return;
    windowErrorFilters.add(SCRIPT);
    return () => windowErrorFilters.remove(SCRIPT);
  }, [isSilent]);
}
