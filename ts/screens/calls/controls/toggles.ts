/** The three kinds of devices: where each is listed, chosen, and said to be missing. */
import type { MouseEvent } from 'react';
import { CallManager } from '../../../messaging/calls/call_manager';
import { type CallDevice, DEVICE_DISABLED_DEVICE_ID } from '../../../messaging/calls/devices';
import { ToastUtils } from '../../../shared/notices';
import { showContextMenu } from '../../../ui/menus/context_menus';

interface DeviceKind {
  menuId: string;
  select: (deviceId: string) => Promise<void>;
  pushNotFound: () => void;
}

export const CAMERA: DeviceKind = {
  menuId: 'video-menu-trigger-id',
  select: CallManager.selectCameraByDeviceId,
  pushNotFound: ToastUtils.pushNoCameraFound,
};

export const MICROPHONE: DeviceKind = {
  menuId: 'audio-menu-trigger-id',
  select: CallManager.selectAudioInputByDeviceId,
  pushNotFound: ToastUtils.pushNoAudioInputFound,
};

export const SPEAKER: DeviceKind = {
  menuId: 'audio-output-menu-trigger-id',
  select: CallManager.selectAudioOutputByDeviceId,
  pushNotFound: ToastUtils.pushNoAudioOutputFound,
};

/** On again, it is the first of the list. */
export function toggleDevice(kind: DeviceKind, devices: CallDevice[], isOff: boolean): void {
  if (devices.length === 0) kind.pushNotFound();
  else void kind.select(isOff ? devices[0].deviceId : DEVICE_DISABLED_DEVICE_ID);
}

export function showDeviceMenu(kind: DeviceKind, devices: CallDevice[], event: MouseEvent): void {
  if (devices.length === 0) kind.pushNotFound();
  else showContextMenu({ id: kind.menuId, event });
}
