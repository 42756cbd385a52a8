import { useEffect, useRef } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { focusVisibleOutline } from '../../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { useFormattedDuration } from '../../../common/hooks/use_formatted_duration';
import { RecordedNote } from './RecordedNote';
import styles from './recorder.module.css';
import { useRecorderKeys } from './use_recorder_keys';
import { useRecording } from './use_recording';

interface VessaRecordingProps {
  conversationKey: string;
  sendVoiceMessage: (recording: Blob) => void;
  onExitVoiceNoteView: () => void;
}

/** Records a voice note, which can be heard before it is sent. */
export function VessaRecording({
  conversationKey,
  sendVoiceMessage,
  onExitVoiceNoteView,
}: VessaRecordingProps) {
  const { recording, seconds, stop } = useRecording(conversationKey, onExitVoiceNoteView);
  const section = useRef<HTMLElement>(null);
  const isRecorded = recording !== undefined;
  // When a recording starts or stops, the button with the focus disappears. Focus the recorder itself, so that
  // Enter and Space work for the whole recorder.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a finished recording has other buttons
  useEffect(() => {
    if (document.activeElement === document.body) section.current?.focus();
  }, [isRecorded]);
  return (
    <section
      ref={section}
      className={styles.recorder}
      aria-label={tr('messageVoice')}
      tabIndex={-1}
      // A click doesn't move the focus, so that Enter still sends the voice note.
      onMouseDown={event => event.preventDefault()}
    >
      {recording ? (
        <RecordedNote
          recording={recording}
          onSend={() => sendVoiceMessage(recording)}
          onDiscard={onExitVoiceNoteView}
        />
      ) : (
        <NoteInProgress seconds={seconds} onStop={stop} onDiscard={onExitVoiceNoteView} />
      )}
    </section>
  );
}

interface NoteInProgressProps {
  seconds: number;
  onStop: () => void;
  onDiscard: () => void;
}

function NoteInProgress({ seconds, onStop, onDiscard }: NoteInProgressProps) {
  useRecorderKeys({ onEnter: onStop, onDiscard });
  return (
    <>
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.SQUARE}
        iconSize="large"
        iconColor="var(--danger-color)"
        focusVisibleEffect={focusVisibleOutline}
        ariaLabel="Stop"
        dataTestId="stop-recording"
        onClick={onStop}
      />
      <span className={styles.time}>
        {useFormattedDuration(seconds)}
        <span className={styles.light} />
      </span>
    </>
  );
}
