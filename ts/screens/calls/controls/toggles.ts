/**
 * Turns the camera, microphone and speaker of a call on and off. If there are several cameras, for example,
 * lets the user choose one.
 */
import type { MouseEvent } from 'react';
import { CallManager } from '../../../messaging/calls/call_manager';
import { type CallDevice, DEVICE_DISABLED_DEVICE_ID } from '../../../messaging/calls/devices';
import { getCallMedia, updateConnectedDevices } from '../../../messaging/calls/media';
import { ToastUtils } from '../../../shared/notices';
import { showContextMenu } from '../../../ui/menus/context_menus';

interface DeviceKind {
  menuId: string;
  list: () => CallDevice[];
  selected: () => string;
  select: (deviceId: string) => Promise<void>;
  pushNotFound: () => void;
}

export const CAMERA: DeviceKind = {
  menuId: 'video-menu-trigger-id',
  list: () => getCallMedia().camerasList,
  selected: () => getCallMedia().currentSelectedCamera,
  select: CallManager.selectCameraByDeviceId,
  pushNotFound: ToastUtils.pushNoCameraFound,
};

export const MICROPHONE: DeviceKind = {
  menuId: 'audio-menu-trigger-id',
  list: () => getCallMedia().audioInputsList,
  selected: () => getCallMedia().currentSelectedAudioInput,
  select: CallManager.selectAudioInputByDeviceId,
  pushNotFound: ToastUtils.pushNoAudioInputFound,
};

export const SPEAKER: DeviceKind = {
  menuId: 'audio-output-menu-trigger-id',
  list: () => getCallMedia().audioOutputsList,
  selected: () => getCallMedia().currentSelectedAudioOutput,
  select: CallManager.selectAudioOutputByDeviceId,
  pushNotFound: ToastUtils.pushNoAudioOutputFound,
};

/** The ids of the devices that were in use when the user turned them off. */
const formerIds = new Map<DeviceKind, string>();

/**
 * Turns off a kind of device, such as the camera. If it is off already, turns on the device that was used
 * before, or the first one of that kind.
 */
export async function toggleDevice(kind: DeviceKind, isOff: boolean): Promise<void> {
  // The user may have connected or allowed a device since the list was last updated.
  if (kind.list().length === 0) await updateConnectedDevices();
  const devices = kind.list();
  if (devices.length === 0) {
    kind.pushNotFound();
  } else if (isOff) {
    const former = devices.find(({ deviceId }) => deviceId === formerIds.get(kind));
    await kind.select((former ?? devices[0]).deviceId);
  } else {
    formerIds.set(kind, kind.selected());
    await kind.select(DEVICE_DISABLED_DEVICE_ID);
  }
}

export function showDeviceMenu(kind: DeviceKind, devices: CallDevice[], event: MouseEvent): void {
  if (devices.length === 0) kind.pushNotFound();
  else showContextMenu({ id: kind.menuId, event });
}
