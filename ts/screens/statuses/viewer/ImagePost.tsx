import { useEffect, useState } from 'react';
import { download } from '../../../messaging/statuses/download';
import type { StatusRow } from '../../../messaging/statuses/store';
import { Picture } from '../../common/Picture';
import { MAX_PIXELS } from '../photo_limits';
import { useFileUrl } from '../use_file_url';
import styles from './viewer.module.css';

/** A photo, as a whole. One that has not come yet is fetched. */
export function ImagePost({ post, onReady }: { post: StatusRow; onReady: () => void }) {
  const { author, ts, file, remote, caption, mine } = post;
  const isMissing = !file && remote !== undefined;
  const url = useFileUrl(post);
  const [isBroken, setIsBroken] = useState(false);
  useEffect(() => {
    if (isMissing) void download(author, ts);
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
