import { useEffect, useState } from 'react';
import { download } from '../../../messaging/statuses/download';
import type { StatusRow } from '../../../messaging/statuses/store';
import { DURATION } from '../../../util/constants';
import { Picture } from '../../common/Picture';
import { MAX_PIXELS } from '../photo_limits';
import { useFileUrl } from '../use_file_url';
import styles from './viewer.module.css';

/** The pause between attempts to download a missing photo. A running download is not started again. */
const PAUSE_BETWEEN_ATTEMPTS = 5 * DURATION.SECONDS;

/** Shows a photo. If it is missing, tries to download it again and again. */
export function ImagePost({ post, onReady }: { post: StatusRow; onReady: () => void }) {
  const { author, ts, file, remote, caption, mine } = post;
  const isMissing = !file && remote !== undefined;
  const url = useFileUrl(post);
  const [isBroken, setIsBroken] = useState(false);
  useEffect(() => {
    if (!isMissing) return undefined;
    const attempt = () => void download(author, ts);
    attempt();
    const timer = setInterval(attempt, PAUSE_BETWEEN_ATTEMPTS);
    return () => clearInterval(timer);
  }, [author, ts, isMissing]);
  return (
    <div className={styles.photo}>
      {url && !isBroken ? (
        <Picture
          src={url}
          alt={caption ?? ''}
          maxPixels={MAX_PIXELS}
          onError={() => setIsBroken(true)}
          onShown={onReady}
        />
      ) : (
        <span>Loading…</span>
      )}
      {caption && (
        <p className={styles.caption} dir="auto" data-mine={mine}>
          {caption}
        </p>
      )}
    </div>
  );
}
