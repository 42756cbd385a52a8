/** The one store from which every screen of the main window draws. */
import { combineReducers, configureStore, freeze } from '@reduxjs/toolkit';
import { effects } from './effects';
import { slices } from './slices';

export const rootReducer = combineReducers(slices);
export type InboxState = ReturnType<typeof rootReducer>;
export type InboxStore = ReturnType<typeof createStore>;
export type InboxDispatch = InboxStore['dispatch'];

/** A slice that is not given starts from its own first state. */
export function createStore(firstState: Partial<InboxState> = {}) {
  // the check for changes outside of reducers passes over what is frozen
  for (const slice of Object.values(firstState)) freeze(slice, true);
  return configureStore({
    reducer: rootReducer,
    preloadedState: firstState,
    // dialogs may hold callbacks, and the composer holds files
    middleware: getDefaults =>
      getDefaults({ serializableCheck: false }).prepend(effects.middleware),
    devTools: false,
  });
}
