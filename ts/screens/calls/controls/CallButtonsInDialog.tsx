import { useVideoCallEventsListener } from '../../../store/calls/use_call_media';
import { EndButton, MuteButton } from './CallWindowControls';
import styles from './controls.module.css';

/** The buttons to mute and to hang up, for dialogs, which cover the call. */
export default function CallButtonsInDialog() {
  const { isAudioMuted } = useVideoCallEventsListener();
  return (
    <section className={styles.inDialog} aria-label="Call" dir="ltr">
      <MuteButton isMuted={isAudioMuted} />
      <EndButton />
    </section>
  );
}
