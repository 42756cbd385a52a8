import { tr } from '../../../localization/locale_tools';
import { deleteMine, postAgain } from '../../../messaging/statuses/post';
import type { StatusRow } from '../../../messaging/statuses/store';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { finishBeforeClosing } from '../../../util/unfinished_work';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { hasFailed, updateTime } from '../stories';
import { useAuthorName } from '../use_author_name';
import styles from './viewer.module.css';

type Viewers = NonNullable<StatusRow['viewers']>;

interface OurViewsProps {
  post: StatusRow;
  isSheetOpen: boolean;
  setIsSheetOpen: (isOpen: boolean) => void;
}

/**
 * Shows who has seen our status, with a button to delete it. If the status could not be sent, shows a button
 * to send it again instead of the viewers.
 */
export function OurViews({ post, ...sheet }: OurViewsProps) {
  const { isSheetOpen, setIsSheetOpen } = sheet;
  const { ts, viewers = [] } = post;
  return (
    <div className={styles.views}>
      {isSheetOpen && <ViewersSheet viewers={viewers} />}
      <div className={styles.actions}>
        {hasFailed(post) ? (
          <button type="button" onClick={() => finishBeforeClosing(postAgain(post))}>
            <ZeltoIcon icon="send" size={20} />
            {tr('resend')}
          </button>
        ) : (
          <button
            type="button"
            aria-expanded={isSheetOpen}
            aria-label={`Viewed by ${viewers.length}`}
            onClick={() => setIsSheetOpen(!isSheetOpen)}
          >
            <ZeltoIcon icon="visibility" size={20} />
            {viewers.length}
          </button>
        )}
        <button
          type="button"
          aria-label="Delete status"
          title="Delete (contacts who already have it keep it until it expires)"
          // Ignore the second half of a double click, which would also delete the next status.
          onClick={({ detail }) => detail < 2 && deleteMine(ts)}
        >
          <ZeltoIcon icon="delete" size={20} />
        </button>
      </div>
    </div>
  );
}

function ViewersSheet({ viewers }: { viewers: Viewers }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the click from pausing the status
    <div className={styles.sheet} onMouseDown={event => event.stopPropagation()}>
      <h2>Viewed by {viewers.length}</h2>
      {viewers.length === 0 && <p>No views yet</p>}
      {viewers.toReversed().map(({ who, at }) => (
        <div key={who} className={styles.viewer}>
          <Avatar pubkey={who} size={AvatarSize.S} />
          <ViewerName id={who} />
          <span>{updateTime(at)}</span>
        </div>
      ))}
    </div>
  );
}

function ViewerName({ id }: { id: string }) {
  return <b>{useAuthorName(id)}</b>;
}
