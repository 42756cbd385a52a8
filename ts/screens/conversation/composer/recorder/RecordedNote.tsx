/*
 * Plays back a finished recording before the user sends or discards it. The audio element holds
 * the real playback state: the play button and Space only ask it to play or pause, and its events
 * then update the React state that picks the icon and the times shown. The button therefore stays
 * right when playback ends by itself or is paused from elsewhere.
 */
import { useRef, useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { useFormattedDuration } from '../../../common/hooks/use_formatted_duration';
import { useObjectUrl } from '../../../common/hooks/use_object_url';
import { silenceOthers } from '../../media/one_sound';
import styles from './recorder.module.css';
import { useRecorderKeys } from './use_recorder_keys';

interface RecordedNoteProps {
  recording: Blob;
  onSend: () => void;
  onDiscard: () => void;
}

export function RecordedNote({ recording, onSend, onDiscard }: RecordedNoteProps) {
  const player = useRef<HTMLAudioElement>(null);
  // Set only by the audio element's play and pause events. Browsers also fire pause when the sound
  // reaches its end, so the play icon returns without an ended handler.
  const [isPlaying, setIsPlaying] = useState(false);
  const [position, setPosition] = useState(0);
  // In seconds, like the position. Stays 0 until the browser has read the metadata of the
  // recording.
  const [length, setLength] = useState(0);
  const url = useObjectUrl(recording);
  // Doesn't touch isPlaying itself: if play() is refused, no state has to be undone.
  const togglePlaying = () => {
    if (isPlaying) player.current?.pause();
    else void player.current?.play();
  };
  // Enter sends here, while during the recording it stops. Pressing Enter twice thus ends a
  // recording and then sends it.
  useRecorderKeys({ onEnter: onSend, onSpace: togglePlaying, onDiscard });
  return (
    <>
      {/* biome-ignore lint/a11y/useMediaCaption: there is no text of what was just said */}
      <audio
        ref={player}
        src={url}
        onPlay={({ currentTarget }) => {
          silenceOthers(currentTarget);
          setIsPlaying(true);
        }}
        onPause={() => setIsPlaying(false)}
        onTimeUpdate={event => setPosition(event.currentTarget.currentTime)}
        onLoadedMetadata={event => setLength(event.currentTarget.duration)}
      />
      <NoteButton
        unicode={isPlaying ? LUCIDE_ICONS_UNICODE.PAUSE : LUCIDE_ICONS_UNICODE.PLAY}
        label={isPlaying ? 'Pause' : 'Play'}
        onClick={togglePlaying}
      />
      <NoteButton unicode={LUCIDE_ICONS_UNICODE.TRASH2} label={tr('delete')} onClick={onDiscard} />
      <span className={styles.time}>
        {useFormattedDuration(position)} / {useFormattedDuration(length)}
      </span>
      <NoteButton unicode={LUCIDE_ICONS_UNICODE.ARROW_UP} label={tr('send')} onClick={onSend} />
    </>
  );
}

interface NoteButtonProps {
  unicode: LucideUnicode;
  label: string;
  onClick: () => void;
}

function NoteButton({ unicode, label, onClick }: NoteButtonProps) {
  return (
    <VessaLucideIconButton
      unicode={unicode}
      iconSize="large"
      iconColor="var(--chat-buttons-icon-color)"
      backgroundColor="var(--chat-buttons-background-color)"
      padding="var(--margins-sm)"
      ariaLabel={label}
      onClick={onClick}
    />
  );
}
