/** What the settings show while none of their pages is open. It lasts until the window is closed. */
import { useSyncExternalStore } from 'react';

type SettingsView = 'wallpaper' | undefined;

let current: SettingsView;
const listeners = new Set<() => void>();

export function setZeltoSettingsView(view: SettingsView): void {
  current = view;
  for (const listener of listeners) listener();
}

export const useZeltoSettingsView = () => useSyncExternalStore(subscribe, () => current);

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
