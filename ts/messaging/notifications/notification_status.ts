export type NotificationSetting = 'message' | 'name' | 'count' | 'off';

interface Circumstances {
  isAppFocused: boolean;
  isAudioNotificationEnabled: boolean;
  isAudioNotificationSupported: boolean;
  isEnabled: boolean;
  numNotifications: number;
  userSetting: NotificationSetting;
}

/**
 * Decides whether to show or clear notifications, and whether to play a sound. `type` is "ok" or the reason
 * for not showing them.
 */
export function getStatus(circumstances: Circumstances) {
  const type = findType(circumstances);
  return {
    type,
    shouldShowNotifications: type === 'ok',
    shouldClearNotifications: type === 'appIsFocused',
    shouldPlayNotificationSound:
      circumstances.isAudioNotificationSupported && circumstances.isAudioNotificationEnabled,
  };
}

function findType({ isEnabled, numNotifications, isAppFocused, userSetting }: Circumstances) {
  if (!isEnabled) return 'disabled';
  if (numNotifications === 0) return 'noNotifications';
  if (isAppFocused) return 'appIsFocused';
  return userSetting === 'off' ? 'userSetting' : 'ok';
}
