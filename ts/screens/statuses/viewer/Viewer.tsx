import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { markViewed } from '../../../messaging/statuses/mark_viewed';
import type { StatusRow } from '../../../messaging/statuses/store';
import { tell } from '../../../shared/events';
import { useAppSelector } from '../../../store/hooks';
import { getIsAppFocused } from '../../../store/section/selectors';
import { useStatusRows } from '../../../store/statuses/status_hooks';
import { DURATION } from '../../../util/constants';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { useIsMainScreenFree } from '../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import { EmptyStage } from '../EmptyStage';
import { Stage, StageButton } from '../Stage';
import stageStyles from '../stage.module.css';
import { setUi } from '../status_ui';
import { describeUnsent, hasFailed, updateTime } from '../stories';
import { TextAttachment } from '../text_status/TextAttachment';
import { textStoryDuration } from '../text_status/text_style';
import { useAuthorName } from '../use_author_name';
import { ImagePost } from './ImagePost';
import { OurViews } from './OurViews';
import { Segments } from './Segments';
import styles from './viewer.module.css';

const PHOTO_DURATION = 5 * DURATION.SECONDS;

const close = () => setUi({ open: null });

/** Plays the statuses of one author, starting with the first one that is unseen or could not be sent. */
export function Viewer({ author }: { author: string }) {
  const posts = useStatusRows().filter(row => row.author === author);
  const isWatched = useIsWatched();
  const [shown, show] = useShownPost(posts, isWatched);
  const [isHeld, setIsHeld] = useState(false);
  const [loadedTs, setLoadedTs] = useState<number>();
  const [isSheetOpen, setIsSheetOpen] = useState(false);
  const index = shown ? posts.indexOf(shown) : 0;
  const move = (post: StatusRow) => {
    // Wait until the photo has loaded, even if it was shown before.
    setLoadedTs(undefined);
    show(post);
  };
  const showNext = () => (index < posts.length - 1 ? move(posts[index + 1]) : close());
  const showPrevious = () => index > 0 && move(posts[index - 1]);
  useViewerKeys({
    Escape: close,
    ArrowRight: showNext,
    ArrowLeft: showPrevious,
    ' ': () => setIsHeld(!isHeld),
  });
  const stage = useFocusWhileOpen();
  const name = useAuthorName(author);
  useReadAloud(shown);
  if (!shown) return <EmptyStage />;

  const { kind, text, mine, ts } = shown;
  const isReady = kind === 'text' || loadedTs === ts;
  return (
    <Stage ref={stage} role="group" aria-label={mine ? 'My status' : name} tabIndex={-1}>
      {/** biome-ignore lint/a11y/noStaticElementInteractions: the space bar does the same */}
      <div
        className={stageStyles.card}
        onMouseDown={() => setIsHeld(true)}
        onMouseUp={() => setIsHeld(false)}
        onMouseLeave={() => setIsHeld(false)}
      >
        {text ? (
          <TextAttachment status={text} />
        ) : (
          <ImagePost key={ts} post={shown} onReady={() => setLoadedTs(ts)} />
        )}
        <PostHeader post={shown} />
        <Segments
          posts={posts}
          shown={index}
          duration={kind === 'text' ? textStoryDuration(text?.text ?? '') : PHOTO_DURATION}
          isPaused={isHeld || !isReady || isSheetOpen || !isWatched || hasFailed(shown)}
          onEnd={showNext}
        />
        {mine && (
          <OurViews post={shown} isSheetOpen={isSheetOpen} setIsSheetOpen={setIsSheetOpen} />
        )}
      </div>
      {index > 0 && (
        <StageButton label="Previous" icon="arrowBack" place="left" onClick={showPrevious} />
      )}
      <StageButton
        label="Next"
        icon="arrowBack"
        iconStyle={{ transform: 'rotate(180deg)' }}
        place="right"
        onClick={showNext}
      />
      <StageButton label="Close" icon="close" place="topRight" onClick={close} />
    </Stage>
  );
}

/**
 * Returns true while the user can see the viewer. Checks the focus, since a minimised window counts as
 * visible.
 */
function useIsWatched(): boolean {
  const isFree = useIsMainScreenFree();
  return useAppSelector(getIsAppFocused) && isFree;
}

/** Identifies the shown status by its time, since its index changes when others are added or removed. */
function useShownPost(posts: StatusRow[], isWatched: boolean) {
  const isNew = (post: StatusRow) => !post.viewed || hasFailed(post);
  const [heldTs, setHeldTs] = useState(() => (posts.find(isNew) ?? posts[0])?.ts);
  // The status on the screen may have got a new time. If it was removed, show the next one, or the last one if
  // there is no next one.
  const shown =
    posts.find(({ oldTs }) => oldTs === heldTs) ??
    posts.find(({ ts }) => ts >= heldTs) ??
    posts.at(-1);
  if (shown && shown.ts !== heldTs) setHeldTs(shown.ts);
  const onShown = useEffectEvent(() => {
    // Close the viewer when no status is left. Otherwise it would open again when the author posts something.
    if (!shown) close();
    else if (isWatched) markViewed(shown);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each status
  useEffect(() => onShown(), [shown?.ts, isWatched]);
  return [shown, (post: StatusRow) => setHeldTs(post.ts)] as const;
}

/**
 * Calls the action for a pressed key. Ignores keys while a dialog or an incoming call is above the viewer.
 */
function useViewerKeys(actions: Record<string, () => void>): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    const hasModifier = event.ctrlKey || event.altKey || event.metaKey || event.shiftKey;
    if (!isFree || hasModifier || !Object.hasOwn(actions, event.key)) return;
    event.preventDefault();
    if (!event.repeat) actions[event.key]();
  });
}

/** Focuses the element, and the row that has opened it when it closes automatically. */
function useFocusWhileOpen(): RefObject<HTMLDivElement | null> {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const opener = document.activeElement as HTMLElement | null;
    element.current?.focus();
    return () => {
      if (document.activeElement === document.body) opener?.focus({ preventScroll: true });
    };
  }, []);
  return element;
}

/** Lets screen readers read each status when it is shown. */
function useReadAloud(post: StatusRow | undefined): void {
  const read = useEffectEvent(() => {
    if (!post) return;
    const { text, caption, ts } = post;
    const content = text ? [text.text] : [tr('image'), caption];
    const facts = [describeUnsent([post]) || updateTime(ts), ...content];
    tell('announcement', facts.filter(Boolean).join(', '));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each status
  useEffect(() => read(), [post?.ts]);
}

function PostHeader({ post }: { post: StatusRow }) {
  const { author, ts, mine } = post;
  const name = useAuthorName(author);
  return (
    <div className={styles.header}>
      <Avatar pubkey={author} size={AvatarSize.S} />
      <p>
        <b>{mine ? 'My status' : name}</b>
        <span>{describeUnsent([post]) || updateTime(ts)}</span>
      </p>
    </div>
  );
}
