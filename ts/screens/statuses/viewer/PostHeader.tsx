import type { StatusRow } from '../../../messaging/statuses/store';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { updateTime } from '../stories';
import { useAuthorName } from '../use_author_name';
import styles from './viewer.module.css';

export function PostHeader({ post: { author, ts, mine } }: { post: StatusRow }) {
  const name = useAuthorName(author);
  return (
    <div className={styles.header}>
      <Avatar pubkey={author} size={AvatarSize.S} />
      <p>
        <b>{mine ? 'My status' : name}</b>
        <span>{updateTime(ts)}</span>
      </p>
    </div>
  );
}
