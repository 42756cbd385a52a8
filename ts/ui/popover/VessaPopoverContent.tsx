import { type CSSProperties, type ReactNode, useCallback, useState } from 'react';
import { getFeatureFlagMemo } from '../../util/feature_flags';
import { AtOverlayRoot } from '../layout/OverlayRoot';
import { PopoverAnchors } from './PopoverAnchors';
import { type Placing, placePopover, type Size } from './place_popover';
import styles from './popover.module.css';
import type { TriggerPosition } from './trigger_position';

export interface VessaPopoverContentProps extends Placing {
  triggerPosition: TriggerPosition | null;
  open: boolean;
  /** True while the content is loading. The popover is hidden until the content is ready. */
  loading?: boolean;
  /** The size that is assumed for placing the popover until its real size has been measured. */
  fallbackContentWidth?: number;
  fallbackContentHeight?: number;
  maxWidth?: CSSProperties['maxWidth'];
  className?: string;
  onClick?: () => void;
  children?: ReactNode;
}

/** A floating box beside its trigger. */
export function VessaPopoverContent({
  triggerPosition,
  open,
  loading,
  fallbackContentWidth = 0,
  fallbackContentHeight = 0,
  maxWidth,
  className = '',
  onClick,
  children,
  ...placing
}: VessaPopoverContentProps) {
  const [measured, measure] = useSize();
  const content = {
    width: measured?.width || fallbackContentWidth,
    height: measured?.height || fallbackContentHeight,
  };
  const trigger = open && !loading ? triggerPosition : null;
  const place = trigger && placePopover(trigger, content, readWindowSize(), placing);
  const isVisible = place && content.width > 0 && content.height > 0;
  const look: CSSProperties = {
    left: place ? place.x : 0,
    top: place ? place.y : 0,
    visibility: isVisible ? 'visible' : 'hidden',
    ...(maxWidth !== undefined && { width: '100vw', maxWidth }),
  };
  const button = { onClick };
  return (
    <AtOverlayRoot>
      <div
        {...button}
        ref={measure}
        className={`${styles.box} ${placing.isTooltip ? styles.tooltip : ''} ${className}`}
        style={look}
      >
        {children}
        {placing.isTooltip && place && (
          <div
            className={place.isBelow ? styles.tailAbove : styles.tailBelow}
            style={{ left: place.tailOffset }}
          />
        )}
      </div>
      {place && getFeatureFlagMemo('showPopoverAnchors') && (
        <PopoverAnchors
          {...place}
          trigger={trigger}
          content={content}
          isTooltip={placing.isTooltip}
          verticalPosition={placing.verticalPosition}
        />
      )}
    </AtOverlayRoot>
  );
}

function useSize() {
  const [size, setSize] = useState<Size | null>(null);
  const measure = useCallback((box: HTMLElement | null) => {
    if (!box) return;
    const update = () => setSize({ width: box.offsetWidth, height: box.offsetHeight });
    // Measure now, so that the popover is in the right place when it is first painted.
    update();
    const observer = new ResizeObserver(update);
    observer.observe(box);
    // The position also depends on the size of the window.
    window.addEventListener('resize', update);
    return () => {
      window.removeEventListener('resize', update);
      observer.disconnect();
      setSize(null);
    };
  }, []);
  return [size, measure] as const;
}

function readWindowSize(): Size {
  return { width: window.innerWidth, height: window.innerHeight };
}
