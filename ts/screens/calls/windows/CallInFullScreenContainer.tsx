/*
 * Shows the call over the whole window while the store says that it is in full screen. Escape, a
 * click on the layer or the loss of the remote picture all end this by the same store action,
 * which unmounts the layer. The focus is trapped in the layer and starts on it.
 */
import { useEffect, useRef } from 'react';
import { getIsCallInFullScreen } from '../../../store/calls/selectors';
import { setFullScreenCall } from '../../../store/calls/slice';
import { useVideoCallEventsListener } from '../../../store/calls/use_call_media';
import { useTopModalId } from '../../../store/dialogs/hooks';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { VessaFocusTrap } from '../../../ui/VessaFocusTrap';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import { CallWindowControls } from '../controls/CallWindowControls';
import { StreamVideo } from './StreamVideo';
import styles from './windows.module.css';

export function CallInFullScreenContainer() {
  // The check sits in a component of its own so that the key listener and the focus trap exist
  // only during full screen.
  return useAppSelector(getIsCallInFullScreen) && <FullScreen />;
}

function FullScreen() {
  const dispatch = useAppDispatch();
  const media = useVideoCallEventsListener();
  const hasPicture = !media.remoteStreamVideoIsMuted;
  const layer = useRef<HTMLDivElement>(null);
  // While a dialog is open, Escape is not handled here, so pressing it does not also end full
  // screen.
  const isCovered = useTopModalId() !== null;
  const leave = () => dispatch(setFullScreenCall(false));
  useWindowKeyDown(
    event => {
      if (isCovered || !isEscapeKey(event)) return;
      event.preventDefault();
      leave();
    },
    { isOnTop: true },
  );
  // Also runs on mount, so full screen closes at once if it is opened without a remote picture.
  useEffect(() => {
    if (!hasPicture) dispatch(setFullScreenCall(false));
  }, [hasPicture, dispatch]);
  return (
    <VessaFocusTrap focusTrapId="FullScreenCall" initialFocus={() => layer.current!}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: Escape also leaves full screen */}
      <div
        ref={layer}
        className={`${styles.fullScreen} ${focusVisibleDisabled}`}
        tabIndex={-1}
        role="dialog"
        aria-modal
        aria-label="Call"
        onClick={leave}
      >
        <StreamVideo stream={media.remoteStream} className={styles.remote} isHidden={!hasPicture} />
        <StreamVideo
          stream={media.localStream}
          className={styles.corner}
          isHidden={!media.localStream}
        />
        <CallWindowControls {...media} isFullScreen />
      </div>
    </VessaFocusTrap>
  );
}
