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
  select: (deviceId: string) => Promise<void>;
  pushNotFound: () => void;
}

export const CAMERA: DeviceKind = {
  menuId: 'video-menu-trigger-id',
  list: () => getCallMedia().camerasList,
  select: CallManager.selectCameraByDeviceId,
  pushNotFound: ToastUtils.pushNoCameraFound,
};

export const MICROPHONE: DeviceKind = {
  menuId: 'audio-menu-trigger-id',
  list: () => getCallMedia().audioInputsList,
  select: CallManager.selectAudioInputByDeviceId,
  pushNotFound: ToastUtils.pushNoAudioInputFound,
};

export const SPEAKER: DeviceKind = {
  menuId: 'audio-output-menu-trigger-id',
  list: () => getCallMedia().audioOutputsList,
  select: CallManager.selectAudioOutputByDeviceId,
  pushNotFound: ToastUtils.pushNoAudioOutputFound,
};

/**
 * Turns off a kind of device, such as the camera. If it is off already, turns on the first device of that
 * kind.
 */
export async function toggleDevice(kind: DeviceKind, isOff: boolean): Promise<void> {
  // The user may have connected or allowed a device since the list was last updated.
  if (kind.list().length === 0) await updateConnectedDevices();
  const [first] = kind.list();
  if (!first) kind.pushNotFound();
  else await kind.select(isOff ? first.deviceId : DEVICE_DISABLED_DEVICE_ID);
}

export function showDeviceMenu(kind: DeviceKind, devices: CallDevice[], event: MouseEvent): void {
  if (devices.length === 0) kind.pushNotFound();
  else showContextMenu({ id: kind.menuId, event });
}
