/*
 * Plays one audio attachment through an `<audio>` element without native controls, next to buttons
 * for playing and speed and a slider for the position. The element itself is the source of truth:
 * its play and pause events set `isPlaying`, which starts or stops the polling in `usePosition`.
 * The file is requested only when the player has been near the view or is next in the chain, so
 * "Play" can be pressed before there is a URL. Such a press goes to the chain, and an effect
 * starts the sound once the chain marks this player as next and the URL is there.
 */
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react';
import { VessaButtonType } from '../../../shared/dialogs';
import { useIsMessageSelectionMode } from '../../../store/conversations/selected';
import { useMessageDirection } from '../../../store/messages/hooks';
import { focusVisibleBoxShadowOutset } from '../../../ui/buttons/focus_visible';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { closeContextMenus } from '../../../ui/menus/context_menus';
import { useEncryptedFileFetch } from '../../common/hooks/use_encrypted_file_fetch';
import { useFormattedDuration } from '../../common/hooks/use_formatted_duration';
import styles from './audio.module.css';
import { silenceOthers } from './one_sound';
import { useChain } from './use_chain';
import { useHasBeenNear } from './use_has_been_near';

/**
 * The speed button steps through these in order and wraps around: from 2, at index 2, it goes to
 * (2 + 1) % 3 = 0, which is speed 1 again. The first one is the speed at the start.
 */
const SPEEDS = [1, 1.5, 2];
const PROGRESS_INTERVAL_MS = 100;

interface AudioPlayerProps {
  src: string;
  contentType: string;
  /**
   * Gives the player its place in the chain, and decides by the message's direction which style it
   * gets.
   */
  messageId: string;
  /** Shown if the file can't be played. */
  fallback: ReactNode;
}

/** The player for voice notes and other audio files. */
export function AudioPlayerWithEncryptedFile({
  src,
  contentType,
  messageId,
  fallback,
}: AudioPlayerProps) {
  const [isBroken, setIsBroken] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const audio = useRef<HTMLAudioElement>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  // In seconds. Stays 0 until the metadata are loaded, and also if the duration is unknown. The
  // style of the slider checks for 0 before it divides.
  const [length, setLength] = useState(0);
  const position = usePosition(audio, isPlaying);
  const [speed, setSpeed] = useState(SPEEDS[0]);
  const isNear = useHasBeenNear(box);
  const chain = useChain(messageId);
  const { urlToLoad } = useEncryptedFileFetch(
    isNear || chain.isNext ? src : '',
    contentType,
    false,
  );
  const isSelecting = useIsMessageSelectionMode();
  const isMine = useMessageDirection(messageId) === 'outgoing';

  useEffect(() => {
    audio.current!.playbackRate = speed;
  }, [speed]);
  // Doesn't touch `isPlaying`, but leaves that to the element's events. So the button is also
  // right when something else pauses the sound.
  const toggle = () => {
    if (isPlaying) audio.current?.pause();
    else if (urlToLoad) play(audio.current);
    else chain.wait();
  };
  useEffect(() => {
    // The turn in the chain and the URL can come in either order, so the effect runs again on a
    // change of either and goes on only when both are there.
    if (!chain.isNext || !urlToLoad) return;
    chain.begin();
    play(audio.current);
  }, [chain, urlToLoad]);

  // Shows the full length at position 0 and the elapsed time after that: a file of 75 seconds
  // shows 75 at rest and 12 after 12 seconds. `played` has no such fallback, because the slider
  // must announce the real position.
  const time = useFormattedDuration(position || length);
  const played = useFormattedDuration(position);
  // Has to stay below the hooks, since React needs the same hooks in each render.
  if (isBroken) return fallback;
  return (
    <div
      ref={box}
      className={isMine ? styles.mine : styles.theirs}
      data-attachmentindex={0}
      inert={isSelecting}
    >
      {/* biome-ignore lint/a11y/useMediaCaption: there are no captions */}
      <audio
        ref={audio}
        src={urlToLoad || undefined}
        preload="metadata"
        onError={() => setIsBroken(true)}
        onPlay={event => {
          silenceOthers(event.currentTarget);
          setIsPlaying(true);
        }}
        onPause={() => setIsPlaying(false)}
        onLoadedMetadata={event => {
          // The browser resets the speed whenever another file is loaded, so set it again.
          event.currentTarget.playbackRate = speed;
          const { duration } = event.currentTarget;
          // The duration is infinite if the file doesn't contain it.
          setLength(Number.isFinite(duration) ? duration : 0);
        }}
        onEnded={chain.goOn}
      />
      <VessaLucideIconButton
        unicode={isPlaying ? LUCIDE_ICONS_UNICODE.PAUSE : LUCIDE_ICONS_UNICODE.PLAY}
        iconSize="medium"
        iconColor="currentcolor"
        ariaLabel={isPlaying ? 'Pause' : 'Play'}
        onClick={toggle}
      />
      <VessaButton
        text={`${speed}x`}
        buttonType={VessaButtonType.Simple}
        className={styles.speed}
        width="40px"
        onClick={() => setSpeed(SPEEDS[(SPEEDS.indexOf(speed) + 1) % SPEEDS.length])}
      />
      <span className={styles.time}>{time}</span>
      <input
        type="range"
        aria-label="Position"
        aria-valuetext={played}
        className={`${styles.progress} ${focusVisibleBoxShadowOutset}`}
        style={{ '--played': `${length ? (100 * position) / length : 0}%` } as CSSProperties}
        max={length}
        step="any"
        value={position}
        onChange={event => {
          // Sets no state. The element answers with a `seeking` event, on which `usePosition`
          // reads the new position, so the slider also follows while the sound is paused.
          audio.current!.currentTime = Number(event.target.value);
        }}
        onMouseDown={event => {
          if (event.button === 0) closeContextMenus();
        }}
        // A right click must not open the message's menu.
        onContextMenu={event => {
          event.preventDefault();
          event.stopPropagation();
        }}
      />
    </div>
  );
}

/** Returns the position in seconds. Polls it, because the element's events are too rare for a smooth bar. */
function usePosition(audio: RefObject<HTMLAudioElement | null>, isPlaying: boolean): number {
  const [position, setPosition] = useState(0);
  useEffect(() => {
    const element = audio.current!;
    // At its end the element stays at the last position. Reading 0 instead moves the bar back to
    // the start and lets the label show the length again.
    const read = () => setPosition(element.ended ? 0 : element.currentTime);
    // Reads once without waiting for the timer. After a pause this catches the last stretch since
    // the previous poll, up to about 100 ms.
    read();
    element.addEventListener('seeking', read);
    const timer = isPlaying ? setInterval(read, PROGRESS_INTERVAL_MS) : undefined;
    return () => {
      clearInterval(timer);
      element.removeEventListener('seeking', read);
    };
  }, [audio, isPlaying]);
  return position;
}

function play(audio: HTMLAudioElement | null): void {
  // Ignore files that can't be played.
  audio?.play().catch(() => {});
}
