/** Small spinners that replace an icon or a number while it is loading. */
import type { ReactNode } from 'react';
import { type IconSize, IconSizeToPxStr } from '../icons/sizes';
import styles from './loading.module.css';

/**
 * One entry for each stroke, 45 degrees apart, so eight fill the circle. Stroke 3 is turned by 135
 * degrees and starts its animation after 0.6 s, the last one after 1.4 s.
 */
const STROKES = [0, 1, 2, 3, 4, 5, 6, 7];

export function AnimatedSpinnerIcon({ size }: { size: IconSize }) {
  return (
    <AnimatedSpinnerIconWrapper size={size} dataTestId="loading-spinner">
      <svg className={styles.glyph} viewBox="0 0 24 24" aria-hidden="true">
        {STROKES.map(index => (
          <path
            key={index}
            className={styles.stroke}
            d="M12 2v4"
            transform={`rotate(${index * 45} 12 12)`}
            style={{ animationDelay: `${index * 0.2}s` }}
          />
        ))}
      </svg>
    </AnimatedSpinnerIconWrapper>
  );
}

/**
 * Unlike the spinner made of strokes, this one is announced to screen readers by its label. It
 * passes no test id, so React leaves that attribute out.
 */
export function AnimatedArrowSpinnerIcon({ size }: { size: IconSize }) {
  return (
    <AnimatedSpinnerIconWrapper size={size}>
      <svg
        className={`${styles.glyph} ${styles.arrows}`}
        viewBox="0 0 24 24"
        role="img"
        aria-label="Loading"
      >
        <g>
          <path d="M21 12A9 9 0 0 0 5.6 5.6L3 8M3 3v5h5" />
          <path d="M3 12a9 9 0 0 0 15.4 6.4L21 16m0 5v-5h-5" />
        </g>
      </svg>
    </AnimatedSpinnerIconWrapper>
  );
}

function AnimatedSpinnerIconWrapper({
  size,
  dataTestId,
  children,
}: {
  size: IconSize;
  dataTestId?: string;
  children: ReactNode;
}) {
  // One value for both sides keeps the box square, so the spinner takes up the same space as an
  // icon of that size.
  const side = IconSizeToPxStr[size];
  return (
    <div style={{ width: side, height: side }} data-testid={dataTestId}>
      {children}
    </div>
  );
}
