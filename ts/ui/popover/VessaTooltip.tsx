import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { Placing } from './place_popover';
import { useTriggerPosition } from './trigger_position';
import { VessaPopoverContent, type VessaPopoverContentProps } from './VessaPopoverContent';

interface VessaTooltipProps extends Omit<Placing, 'contentMargin' | 'isTooltip'> {
  /** The element that the tooltip explains. */
  children: ReactNode;
  content: ReactNode;
  /** Shows the tooltip even without the pointer. */
  open?: boolean;
  loading?: boolean;
  /** The delay in milliseconds before the tooltip hides when the pointer has left. */
  debounceTimeout?: number;
  maxContentWidth?: CSSProperties['maxWidth'];
  onMouseEnter?: () => void;
  onMouseLeave?: () => void;
  style?: CSSProperties;
  dataTestId?: string;
}

export function VessaTooltip({
  children,
  content,
  open = false,
  loading = false,
  debounceTimeout = 150,
  maxContentWidth,
  onMouseEnter,
  onMouseLeave,
  style,
  dataTestId,
  ...placing
}: VessaTooltipProps) {
  const wrapper = useRef<HTMLDivElement>(null);
  const [isHovered, show, hide] = useHover(debounceTimeout);
  const isShown = open || isHovered;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hovering only shows the tooltip
    <div
      ref={wrapper}
      style={{ width: 'fit-content', height: 'fit-content', ...style }}
      data-testid={dataTestId}
      onMouseEnter={() => {
        onMouseEnter?.();
        show();
      }}
      onMouseLeave={() => {
        onMouseLeave?.();
        hide();
      }}
    >
      {children}
      {isShown && (
        <ShownTooltip wrapper={wrapper} loading={loading} maxWidth={maxContentWidth} {...placing}>
          {content}
        </ShownTooltip>
      )}
    </div>
  );
}

interface ShownTooltipProps extends Omit<VessaPopoverContentProps, 'open' | 'triggerPosition'> {
  wrapper: RefObject<HTMLElement | null>;
}

function ShownTooltip({ wrapper, ...popover }: ShownTooltipProps) {
  const [, setIsMounted] = useState(false);
  // A tooltip that is open from the start can read its wrapper's position only after mounting, so render it
  // again then.
  useLayoutEffect(() => setIsMounted(true), []);
  const triggerPosition = useTriggerPosition(wrapper);
  return <VessaPopoverContent {...popover} isTooltip open triggerPosition={triggerPosition} />;
}

function useHover(delayMs: number) {
  const [isHovered, setIsHovered] = useState(false);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  useEffect(() => {
    if (!isHovered) return;
    // Hide the tooltip when the page is scrolled, since the element that it explains moves away.
    const hideAtOnce = () => setIsHovered(false);
    window.addEventListener('scroll', hideAtOnce, { capture: true });
    return () => window.removeEventListener('scroll', hideAtOnce, { capture: true });
  }, [isHovered]);

  const show = () => {
    clearTimeout(timer.current);
    setIsHovered(true);
  };
  const hide = () => {
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setIsHovered(false), delayMs);
  };
  return [isHovered, show, hide] as const;
}
