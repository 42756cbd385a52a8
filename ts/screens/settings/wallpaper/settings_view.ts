/** Stores whether the choice of wallpapers is shown beside the settings pane. Only kept in memory. */
import { createSharedState } from '../../../ui/shared_state';

type SettingsView = 'wallpaper' | undefined;

const view = createSharedState<SettingsView>(undefined);

export const setZeltoSettingsView = view.set;
export const useZeltoSettingsView = view.useValue;
