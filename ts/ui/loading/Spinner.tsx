import styles from './loading.module.css';

const WIDTH = 2;
/** The arc begins at two o'clock and ends at six o'clock. */
const START = { x: Math.cos(Math.PI / 6), y: -Math.sin(Math.PI / 6) };

/** A rotating arc, shown over a picture or file while it is being transferred. */
export function Spinner({ size }: { size?: 'normal' | 'small' }) {
  const side = size === 'small' ? 24 : 56;
  const middle = side / 2;
  const outer = middle;
  const inner = middle - WIDTH;
  const band = [
    `M ${middle + START.x * outer} ${middle + START.y * outer}`,
    `A ${outer} ${outer} 0 0 1 ${middle} ${middle + outer}`,
    `V ${middle + inner}`,
    `A ${inner} ${inner} 0 0 0 ${middle + START.x * inner} ${middle + START.y * inner}`,
    'Z',
  ];
  return (
    <div
      className={styles.spinner}
      style={{ width: side, height: side }}
      data-testid="loading-animation"
    >
      <svg viewBox={`0 0 ${side} ${side}`} aria-hidden="true">
        <path d={band.join(' ')} fill="currentColor" />
      </svg>
    </div>
  );
}
