/** What is shown beside the settings pane while no settings page is open. Not stored. */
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
