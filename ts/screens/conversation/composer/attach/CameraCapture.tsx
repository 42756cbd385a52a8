/*
 * Shows the camera's picture and hands one photo to the caller. Without permission, a prompt comes
 * first, and granting it renders the video element and starts the camera. The camera then reports
 * whether it is ready, which enables the shutter or replaces the picture with an error text.
 * Taking a photo, closing the dialog and hiding the window all end in the same function, which
 * removes the dialog from the store and then tells the caller.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { DialogOptions } from '../../../../shared/dialogs';
import { listen } from '../../../../shared/events';
import { ToastUtils } from '../../../../shared/notices';
import { updateCameraModal } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { VessaFocusTrap } from '../../../../ui/VessaFocusTrap';
import { log } from '../../../../util/logger';
import { runAction } from '../../../actions/run_action';
import { useKeysOnTop } from '../../media/lightbox/use_keys_on_top';
import { allowCamera, openCamera, takePhoto } from './camera';
import styles from './camera.module.css';

/** The dialog in which the user takes a photo for a message. */
export default function CameraCapture({ onCapture, onClose }: DialogOptions['cameraModal']) {
  const dispatch = useAppDispatch();
  // Read once, when the dialog mounts. After that, only the prompt changes it.
  const [isAllowed, setIsAllowed] = useState(() => window.getMediaPermissions());
  // Goes from `opening` to `ready` or `failed`, and from `ready` to `taken`. The shutter works
  // only in `ready`.
  const [state, setState] = useState<'failed' | 'opening' | 'ready' | 'taken'>('opening');
  const video = useRef<HTMLVideoElement>(null);
  const close = () => {
    dispatch(updateCameraModal(null));
    onClose?.();
  };
  // Lets the listener, which is registered only once, call the `close` of the latest render.
  const onHidden = useEffectEvent(close);
  useEffect(() => listen('windowHidden', () => onHidden()), []);
  // Escape gets its handler only once the camera is allowed, not while the prompt is showing.
  useKeysOnTop('cameraModal', { Escape: isAllowed ? close : undefined });
  // Effects run after the elements have been created, so the video exists here once `isAllowed` is
  // true. What `openCamera` returns becomes the effect's cleanup, which React runs when the dialog
  // unmounts.
  useEffect(() => {
    if (!isAllowed) return undefined;
    return openCamera(video.current!, isReady => setState(isReady ? 'ready' : 'failed'));
  }, [isAllowed]);

  const shoot = async () => {
    // The width is 0 until the video knows its dimensions, and until then there is no picture to
    // take.
    if (!video.current?.videoWidth) return;
    // Disable the button, so that a double click takes only one photo.
    setState('taken');
    // An error in `onCapture` is caught here too. Either way the dialog closes afterwards, so
    // after a failure the user has to open it again.
    try {
      onCapture(await takePhoto(video.current));
    } catch (error) {
      log.error('taking a photo failed:', error);
      ToastUtils.pushGenericError();
    }
    close();
  };
  return (
    <VessaFocusTrap focusTrapId="CameraCapture">
      <div role="dialog" aria-modal aria-label="Camera" className={styles.view}>
        {!isAllowed && <Prompt onAllowed={() => setIsAllowed(true)} />}
        {isAllowed && state === 'failed' && (
          <p>Couldn't open the camera. Check that it's connected and allowed.</p>
        )}
        {isAllowed && state !== 'failed' && (
          <video ref={video} muted playsInline className={styles.picture} />
        )}
        <div className={styles.controls}>
          <button type="button" aria-label="Close" className={styles.close} onClick={close}>
            <ZeltoIcon icon="close" size={30} />
          </button>
          <button
            type="button"
            aria-label="Take photo"
            className={styles.shutter}
            disabled={state !== 'ready'}
            onClick={shoot}
          />
          <span className={styles.balance} />
        </div>
      </div>
    </VessaFocusTrap>
  );
}

/**
 * `onAllowed` runs only if the promise of `allowCamera` is fulfilled. If it is rejected, the
 * prompt stays.
 */
function Prompt({ onAllowed }: { onAllowed: () => void }) {
  return (
    <div className={styles.prompt}>
      <ZeltoIcon icon="photoCamera" size={48} />
      <h2>Allow the camera</h2>
      <p>
        Zelto App needs your camera and microphone to take photos, record voice messages and make
        calls. You can turn this off in Settings → Privacy.
      </p>
      <button type="button" onClick={() => runAction(() => allowCamera().then(onAllowed))}>
        Allow
      </button>
    </div>
  );
}
