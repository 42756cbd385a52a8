import { useEffect } from 'react';
import {
  getCallIsInFullScreen,
  getHasOngoingCallWithFocusedConvo,
} from '../../../store/calls/selectors';
import { setFullScreenCall } from '../../../store/calls/slice';
import { useVideoCallEventsListener } from '../../../store/calls/use_call_media';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import { CallWindowControls } from '../controls/CallWindowControls';
import { StreamVideo } from './StreamVideo';
import styles from './windows.module.css';

export function CallInFullScreenContainer() {
  const isShown = useAppSelector(
    state => getCallIsInFullScreen(state) && getHasOngoingCallWithFocusedConvo(state),
  );
  return isShown && <FullScreen />;
}

function FullScreen() {
  const dispatch = useAppDispatch();
  const media = useVideoCallEventsListener();
  const hasPicture = !media.remoteStreamVideoIsMuted;
  const leave = () => dispatch(setFullScreenCall(false));
  useWindowKeyDown(
    event => {
      if (!isEscapeKey(event)) return;
      event.preventDefault();
      leave();
    },
    { isOnTop: true },
  );
  useEffect(() => {
    if (!hasPicture) dispatch(setFullScreenCall(false));
  }, [hasPicture, dispatch]);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape also leaves full screen
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for the mouse
    <div className={styles.fullScreen} onClick={leave}>
      <StreamVideo stream={media.remoteStream} className={styles.remote} isHidden={!hasPicture} />
      <StreamVideo
        stream={media.localStream}
        className={styles.corner}
        isHidden={media.localStreamVideoIsMuted}
      />
      <CallWindowControls {...media} isFullScreen />
    </div>
  );
}
