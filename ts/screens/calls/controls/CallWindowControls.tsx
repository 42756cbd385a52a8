/*
 * Draws the round buttons of a call and the menus for choosing its devices. The device buttons
 * keep no on or off state of their own: it comes in as props, and a click calls `toggleDevice`,
 * whose effect shows once new props arrive. The text below a device button opens a menu through
 * `showDeviceMenu`, which finds it by the `menuId` of its kind, so a menu with that id has to be
 * mounted on the page. The mute and hang-up buttons are exported because dialogs that cover the
 * call show them too.
 */
import { type MouseEventHandler, useEffect, useId, useState } from 'react';
import { CallManager } from '../../../messaging/calls/call_manager';
import type { CallDevice } from '../../../messaging/calls/devices';
import { getHasOngoingCallWithPubkey } from '../../../store/calls/selectors';
import { setFullScreenCall } from '../../../store/calls/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import type { ProductIconName } from '../../../ui/icons/product_icons';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { Menu, VessaContextMenuContainer } from '../../../ui/menus/Menu';
import { MenuItem } from '../../../ui/menus/MenuItem';
import { cutAfterCharacters } from '../../../util/string';
import styles from './controls.module.css';
import { CAMERA, MICROPHONE, SPEAKER, showDeviceMenu, toggleDevice } from './toggles';

const LONGEST_LABEL = 40;

interface CallWindowControlsProps {
  currentConnectedCameras: CallDevice[];
  currentConnectedAudioInputs: CallDevice[];
  currentConnectedAudioOutputs: CallDevice[];
  /**
   * The selected ids are compared with the `deviceId` of the listed devices to place the check
   * mark.
   */
  currentSelectedCamera: string;
  currentSelectedAudioInput: string;
  currentSelectedAudioOutput: string;
  /**
   * These four flags are true when something is off, whereas `on` of `CallBtn` is true when it is
   * on, hence the negations for speaker and video.
   */
  isAudioMuted: boolean;
  isAudioOutputMuted: boolean;
  localStreamVideoIsMuted: boolean;
  remoteStreamVideoIsMuted: boolean;
  isFullScreen: boolean;
}

export function CallWindowControls({
  currentConnectedCameras: cameras,
  currentConnectedAudioInputs: inputs,
  currentConnectedAudioOutputs: outputs,
  currentSelectedCamera,
  currentSelectedAudioInput,
  currentSelectedAudioOutput,
  isAudioMuted,
  isAudioOutputMuted,
  localStreamVideoIsMuted: isCameraOff,
  remoteStreamVideoIsMuted,
  isFullScreen,
}: CallWindowControlsProps) {
  const dispatch = useAppDispatch();
  const isPointerHere = useIsPointerInWindow();
  // Full screen comes first, so there the pointer makes no difference. Otherwise the bar gets the
  // hidden style once the pointer has left the window. With the pointer inside, this is `false`,
  // which `|| ''` below keeps from becoming a class name.
  const look = isFullScreen ? styles.inFullScreen : !isPointerHere && styles.hidden;
  return (
    <div className={`${styles.bar} ${look || ''}`} dir="ltr">
      <CallBtn
        icon="volumeUp"
        label="Speaker"
        on={!isAudioOutputMuted}
        isSwitch
        onClick={() => void toggleDevice(SPEAKER, isAudioOutputMuted)}
        onMenu={event => showDeviceMenu(SPEAKER, outputs, event)}
      />
      <CallBtn
        icon={isCameraOff ? 'videocamOff' : 'videocam'}
        label="Video"
        on={!isCameraOff}
        isSwitch
        onClick={() => void toggleDevice(CAMERA, isCameraOff)}
        onMenu={event => showDeviceMenu(CAMERA, cameras, event)}
      />
      <MuteButton
        isMuted={isAudioMuted}
        onMenu={event => showDeviceMenu(MICROPHONE, inputs, event)}
      />
      {!remoteStreamVideoIsMuted && (
        <CallBtn
          icon={isFullScreen ? 'close' : 'screenShare'}
          label={isFullScreen ? 'Exit' : 'Full screen'}
          on={false}
          onClick={() => dispatch(setFullScreenCall(!isFullScreen))}
        />
      )}
      <EndButton />
      {/* In full screen, the view below the call already contains these menus. */}
      {!isFullScreen && (
        <VessaContextMenuContainer>
          <DeviceMenu kind={SPEAKER} devices={outputs} selected={currentSelectedAudioOutput} />
          <DeviceMenu kind={CAMERA} devices={cameras} selected={currentSelectedCamera} />
          <DeviceMenu kind={MICROPHONE} devices={inputs} selected={currentSelectedAudioInput} />
        </VessaContextMenuContainer>
      )}
    </div>
  );
}

interface CallBtnProps {
  icon: ProductIconName;
  label: string;
  on: boolean;
  /** Makes screen readers say whether the button is on. Left out if the label already says so. */
  isSwitch?: boolean;
  onClick: () => void;
  /**
   * If given, the text below the button becomes a second button that opens a menu. Otherwise it is
   * a plain label.
   */
  onMenu?: MouseEventHandler;
}

/**
 * `aria-pressed` is `undefined` without `isSwitch`, so React leaves the attribute out. With
 * `isSwitch`, an `on` of false is still written as "false", which marks the button as a switch
 * that is off.
 */
function CallBtn({ icon, label, on, isSwitch, onClick, onMenu }: CallBtnProps) {
  // Ties the label to its round button, so that clicking the text also clicks the button. Several
  // of these buttons are shown at once, so a fixed id would clash.
  const id = useId();
  return (
    <div className={styles.column}>
      <button
        id={id}
        type="button"
        className={on ? `${styles.round} ${styles.on}` : styles.round}
        aria-label={label}
        aria-pressed={isSwitch && on}
        title={label}
        onClick={onClick}
      >
        <ZeltoIcon icon={icon} size={26} />
      </button>
      {onMenu ? (
        <button
          type="button"
          className={styles.chevron}
          aria-label={`${label} device`}
          aria-haspopup="menu"
          onClick={onMenu}
        >
          {label}
          <ZeltoIcon icon="arrowDown" size={14} />
        </button>
      ) : (
        <label htmlFor={id} className={styles.label}>
          {label}
        </label>
      )}
    </div>
  );
}

interface MuteButtonProps {
  isMuted: boolean;
  onMenu?: MouseEventHandler;
}

/**
 * Is highlighted while the microphone is muted, the reverse of speaker and video. The label
 * already changes between "Mute" and "Unmute", so `isSwitch` is left out: "Unmute, pressed" would
 * be ambiguous.
 */
export function MuteButton({ isMuted, onMenu }: MuteButtonProps) {
  return (
    <CallBtn
      icon={isMuted ? 'micOff' : 'mic'}
      label={isMuted ? 'Unmute' : 'Mute'}
      on={isMuted}
      onClick={() => void toggleDevice(MICROPHONE, isMuted)}
      onMenu={onMenu}
    />
  );
}

export function EndButton() {
  // Taken from the store rather than from props, so the button works wherever it is placed. If
  // there is no ongoing call, a click does nothing.
  const peer = useAppSelector(getHasOngoingCallWithPubkey);
  const id = useId();
  return (
    <div className={styles.column}>
      <button
        id={id}
        type="button"
        className={`${styles.round} ${styles.end}`}
        aria-label="End call"
        title="End call"
        data-testid="end-call"
        onClick={() => peer && void CallManager.USER_hangup(peer)}
      >
        <ZeltoIcon icon="callEnd" size={28} />
      </button>
      <label htmlFor={id} className={styles.label}>
        End
      </label>
    </div>
  );
}

interface DeviceMenuProps {
  /**
   * All three kinds share this type. It is derived from `CAMERA` because toggles.ts doesn't export
   * the interface itself.
   */
  kind: typeof CAMERA;
  devices: CallDevice[];
  selected: string;
}

/**
 * Only picks a device; turning one off is up to `toggleDevice`. The id must be the one that
 * `showDeviceMenu` passes on, or the menu won't open.
 */
function DeviceMenu({ kind, devices, selected }: DeviceMenuProps) {
  return (
    <Menu id={kind.menuId}>
      {devices.map(({ deviceId, label }) => (
        <MenuItem
          key={deviceId}
          aria-current={deviceId === selected}
          onClick={() => void kind.select(deviceId)}
        >
          {cutAfterCharacters(label, LONGEST_LABEL)}
          {deviceId === selected && (
            <span className={styles.check}>
              <ZeltoIcon icon="check" size={18} color="currentColor" />
            </span>
          )}
        </MenuItem>
      ))}
    </Menu>
  );
}

function useIsPointerInWindow(): boolean {
  // Starts as true because no `mouseenter` comes if the pointer is already inside, and the bar
  // would then be hidden at first.
  const [isHere, setIsHere] = useState(true);
  useEffect(() => {
    const page = document.documentElement;
    const come = () => setIsHere(true);
    const go = () => setIsHere(false);
    page.addEventListener('mouseenter', come);
    page.addEventListener('mouseleave', go);
    return () => {
      page.removeEventListener('mouseenter', come);
      page.removeEventListener('mouseleave', go);
    };
  }, []);
  return isHere;
}
