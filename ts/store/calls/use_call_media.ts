/*
 * Lets components follow the call media, which are kept outside the Redux store. After each event,
 * React calls getCallMedia again and renders the component if it returns a different object. The
 * hook then hands the fields on under the names its components use.
 */
import { useSyncExternalStore } from 'react';
import { DEVICE_DISABLED_DEVICE_ID } from '../../messaging/calls/devices';
import { getCallMedia } from '../../messaging/calls/media';
import { listen } from '../../shared/events';

/**
 * Defined outside the hook so that it stays the same function. A new one for each render would
 * make React unsubscribe and subscribe again each time.
 */
const follow = (onChange: () => void) => listen('callMediaChanged', onChange);

/** Returns the streams, devices and mute states of the current call. */
export function useVideoCallEventsListener() {
  const media = useSyncExternalStore(follow, getCallMedia);
  return {
    localStream: media.localStream,
    remoteStream: media.remoteStream,
    localStreamVideoIsMuted: media.isLocalVideoStreamMuted,
    remoteStreamVideoIsMuted: media.isRemoteVideoStreamMuted,
    isAudioMuted: media.isAudioMuted,
    currentSelectedAudioOutput: media.currentSelectedAudioOutput,
    currentSelectedCamera: media.currentSelectedCamera,
    currentSelectedAudioInput: media.currentSelectedAudioInput,
    isAudioOutputMuted: media.currentSelectedAudioOutput === DEVICE_DISABLED_DEVICE_ID,
    currentConnectedCameras: media.camerasList,
    currentConnectedAudioInputs: media.audioInputsList,
    currentConnectedAudioOutputs: media.audioOutputsList,
  };
}
