/*
 * Lists the statuses in the side pane: our own row first, then the contacts' rows, split into
 * recent and viewed. The rows from the store are grouped by author, and useStill supplies the
 * order in which the contacts are shown. That order only holds authors and their viewed flags, so
 * the stories themselves are looked up again in each render. A click on a row opens that author in
 * the main panel.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { retryDownloads } from '../../messaging/statuses/download';
import { useStatusRows } from '../../store/statuses/status_hooks';
import { useOurPkStr } from '../../store/user/selectors';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { GroupedPane, SectionLabel } from '../../ui/kit/kit';
import { useStill } from '../../ui/layout/use_still';
import { Avatar } from '../common/avatar/Avatar';
import { useClock } from '../common/hooks/use_clock';
import { PaneHeader } from './PaneHeader';
import styles from './pane.module.css';
import { RING_SIZE, Ring } from './Ring';
import { type AuthorStory, describeUnsent, groupStories, hasFailed, updateTime } from './stories';
import { useAuthorName } from './use_author_name';
import { useOpenInMain } from './use_open_in_main';

/** The user may click on a status again after watching it, without moving the pointer. */
const STILL_AFTER_CLICK_MS = 60_000;

/**
 * Lists our own statuses, then those of our contacts. Always left to right, because its texts are English
 * only.
 */
export function ZeltoStatusPane() {
  const { mine, others } = groupStories(useStatusRows(), useOurPkStr());
  const pane = useRef<HTMLDivElement>(null);
  // Only the author and the flag go in, because the order and the section are what must not jump
  // under the pointer. The texts and pictures don't pass through here and stay current.
  const order = useStill(
    others.map(({ author, allViewed }) => ({ author, allViewed })),
    pane,
    STILL_AFTER_CLICK_MS,
  );
  // Filters by the flag in the order, not by the one in the story. While the order is held, a
  // contact whose last status was just watched keeps the place under "Recent updates", though the
  // ring already loses its fresh mark. An author who is in the order but no longer in others gives
  // [], which flatMap drops.
  const findStories = (areViewed: boolean) =>
    order
      .filter(({ allViewed }) => allViewed === areViewed)
      .flatMap(({ author }) => others.find(story => story.author === author) ?? []);
  // Runs once when the pane is mounted. The function is passed directly, so React would treat a
  // returned function as the cleanup.
  useEffect(retryDownloads, []);
  return (
    <GroupedPane ref={pane} className={styles.pane} dir="ltr">
      <PaneHeader />
      <MyStatus story={mine} />
      {others.length === 0 && (
        <p className={styles.hint}>No status updates from your contacts yet.</p>
      )}
      <Stories title="Recent updates" stories={findStories(false)} />
      <Stories title="Viewed updates" stories={findStories(true)} />
    </GroupedPane>
  );
}

function MyStatus({ story }: { story?: AuthorStory }) {
  const us = useOurPkStr();
  const openInMain = useOpenInMain();
  // Empty without a story, so that the detail below can fall through to the hint.
  const time = useClock(() => (story ? updateTime(story.latest) : ''));
  const posts = story?.posts ?? [];
  // Opens the text composer and closes an open status, which would cover it. Used by the add
  // button, and by the row itself as long as there is nothing to watch.
  const write = () => openInMain({ compose: 'text', open: null });
  return (
    <div className={styles.mine}>
      <StoryRow
        picture={
          story ? (
            <Ring post={story.posts.at(-1)} name="My status" />
          ) : (
            <Avatar pubkey={us} size={RING_SIZE} />
          )
        }
        name="My status"
        detail={describeUnsent(posts) || time || 'Click to add status update'}
        isAlarming={posts.some(hasFailed)}
        onClick={story ? () => openInMain({ open: us }) : write}
      />
      <button type="button" className={styles.add} aria-label="Add status" onClick={write}>
        <ZeltoIcon icon="add" size={16} />
      </button>
    </div>
  );
}

/**
 * An empty section is left out together with its title.
 */
function Stories({ title, stories }: { title: string; stories: AuthorStory[] }) {
  if (stories.length === 0) return null;
  return (
    <>
      <SectionLabel>{title}</SectionLabel>
      {stories.map(story => (
        <AuthorRow key={story.author} story={story} />
      ))}
    </>
  );
}

/**
 * One contact's row. The picture is the last of the posts, and the time comes from the story's
 * latest value.
 */
function AuthorRow({ story: { author, posts, allViewed, latest } }: { story: AuthorStory }) {
  const name = useAuthorName(author);
  const openInMain = useOpenInMain();
  // useClock gets a function and not a finished text, so that the time can be worked out anew as
  // it passes.
  const time = useClock(() => updateTime(latest));
  return (
    <StoryRow
      picture={<Ring post={posts.at(-1)} name={name} isFresh={!allViewed} />}
      name={name}
      detail={time}
      onClick={() => openInMain({ open: author })}
    />
  );
}

interface StoryRowProps {
  picture: ReactNode;
  name: string;
  detail: string;
  /**
   * Marks the detail text through data-alarming. MyStatus sets it if at least one of our posts has
   * failed; contacts' rows leave it false.
   */
  isAlarming?: boolean;
  onClick: () => void;
}

function StoryRow({ picture, name, detail, isAlarming = false, onClick }: StoryRowProps) {
  return (
    <button type="button" className={styles.row} onClick={onClick}>
      {picture}
      <span className={styles.words}>
        <b>{name}</b>
        <span data-alarming={isAlarming}>{detail}</span>
      </span>
    </button>
  );
}
