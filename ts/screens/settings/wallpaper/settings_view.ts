/** What is shown beside the settings pane while no settings page is open. Not stored. */
import { createSharedState } from '../../../ui/shared_state';

type SettingsView = 'wallpaper' | undefined;

const view = createSharedState<SettingsView>(undefined);

export const setZeltoSettingsView = view.set;
export const useZeltoSettingsView = view.useValue;
