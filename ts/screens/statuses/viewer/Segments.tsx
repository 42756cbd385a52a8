import type { StatusRow } from '../../../messaging/statuses/store';
import styles from './viewer.module.css';

/** The largest share of the bar that the gaps may take, in per cent. */
const GAPS = 40;

interface SegmentsProps {
  posts: StatusRow[];
  /** The index of the status that is playing. */
  shown: number;
  /** In milliseconds. */
  duration: number;
  isPaused: boolean;
  onEnd: () => void;
}

/** The progress bar, with one segment for each status of the author. */
export function Segments({ posts, shown, duration, isPaused, onEnd }: SegmentsProps) {
  return (
    <div className={styles.segments} style={{ columnGap: `min(4px, ${GAPS / posts.length}%)` }}>
      {posts.map(({ ts }, index) => (
        <span key={ts} data-full={index < shown}>
          {index === shown && (
            <i
              data-paused={isPaused}
              style={{ animationDuration: `${duration}ms` }}
              onAnimationEnd={onEnd}
            />
          )}
        </span>
      ))}
    </div>
  );
}
