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
  /** The name of the focus trap in the log. */
  focusTrapId: string;
  children: ReactNode;
  active?: boolean;
  containerDivStyle?: CSSProperties;
  /** The focus can't leave these elements. By default, they are the children. */
  containerElements?: HTMLElement[];
  /** Allows content without any element that can have the focus. */
  allowNoTabbableNodes?: boolean;
  suppressErrors?: boolean;
}

/** The name of the library in the URL of its script. Errors from this script can be ignored. */
const SCRIPT = 'focus-trap';

/** Keeps the keyboard focus inside its children. */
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
  // The focus-trap library keeps the functions of the first render. So these call the latest ones through
  // this ref.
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
        // The dialog handles Escape itself.
        escapeDeactivates: false,
        ...options,
        allowOutsideClick,
        clickOutsideDeactivates: event =>
          isInPage(event) &&
          (typeof clickOutsideDeactivates === 'function'
            ? clickOutsideDeactivates(event)
            : clickOutsideDeactivates),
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

/** Returns false for clicks in the runtime's menus, such as "Paste", which are drawn outside of the body. */
function isInPage({ target }: Event): boolean {
  return document.body.contains(target as Node);
}

function useSilentErrors(isSilent: boolean) {
  useEffect(() => {
    if (!isSilent) return;
    windowErrorFilters.add(SCRIPT);
    return () => windowErrorFilters.remove(SCRIPT);
  }, [isSilent]);
}
