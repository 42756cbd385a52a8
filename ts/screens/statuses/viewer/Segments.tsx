import type { StatusRow } from '../../../messaging/statuses/store';
import styles from './viewer.module.css';

/** How much of the bar the gaps may take together, in per cent. */
const GAPS = 40;

interface SegmentsProps {
  posts: StatusRow[];
  /** the place of the one that fills */
  shown: number;
  /** in milliseconds */
  duration: number;
  isPaused: boolean;
  onEnd: () => void;
}

/** How far the author's statuses have been played, one segment each. */
export function Segments({ posts, shown, duration, isPaused, onEnd }: SegmentsProps) {
  return (
    <div className={styles.segments} style={{ columnGap: `min(4px, ${GAPS / posts.length}%)` }}>
      {posts.map(({ ts }, index) => (
        <span key={ts} data-full={index < shown}>
          {index === shown && (
            <i
              style={{
                animationDuration: `${duration}ms`,
                animationPlayState: isPaused ? 'paused' : 'running',
              }}
              onAnimationEnd={onEnd}
            />
          )}
        </span>
      ))}
    </div>
  );
}
