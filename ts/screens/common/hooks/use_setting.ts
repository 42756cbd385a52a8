import { useSyncExternalStore } from 'react';
import { listen } from '../../../shared/news';

/**
 * Returns a setting, including those that the main process stores, and draws the component again when it
 * changes. Returns `fallback` until a value of the same type has been chosen.
 */
export function useSetting<Value = boolean>(id: string, fallback = false as Value): Value {
  const value = useSyncExternalStore(listenToSettings, () => window.getSettingValue(id));
  return typeof value === typeof fallback ? (value as Value) : fallback;
}

function listenToSettings(onChange: () => void): () => void {
  const stopListeningToSettings = listen('settingChanged', onChange);
  const stopListeningToItems = listen('itemChanged', onChange);
  return () => {
    stopListeningToSettings();
    stopListeningToItems();
  };
}
