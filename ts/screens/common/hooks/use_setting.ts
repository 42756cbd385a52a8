import { useSyncExternalStore } from 'react';
import { listen } from '../../../shared/events';

/**
 * Returns the value of a setting, and draws the component again when it changes. Returns `fallback` if the
 * setting is not stored, or has another type.
 */
export function useSetting<Value = boolean>(id: string, fallback = false as Value): Value {
  const value = useSyncExternalStore(listenToSettings, () => window.getSettingValue(id));
  return typeof value === typeof fallback ? (value as Value) : fallback;
}

/** Calls the listener after each change of a setting or another stored item. */
export function listenToSettings(onChange: () => void): () => void {
  const stopListeningToSettings = listen('settingChanged', onChange);
  const stopListeningToItems = listen('itemChanged', onChange);
  return () => {
    stopListeningToSettings();
    stopListeningToItems();
  };
}
