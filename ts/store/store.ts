/** The store of the main window. */
import { combineReducers, configureStore, freeze } from '@reduxjs/toolkit';
import { effects } from './effects';
import { slices } from './slices';

const rootReducer = combineReducers(slices);
export type InboxState = ReturnType<typeof rootReducer>;
export type InboxStore = ReturnType<typeof createStore>;
export type InboxDispatch = InboxStore['dispatch'];

/** Slices that are missing in `firstState` start with their initial state. */
export function createStore(firstState: Partial<InboxState> = {}) {
  // Freeze the initial state. Development builds check all other objects for changes outside of reducers,
  // which is slow.
  for (const slice of Object.values(firstState)) freeze(slice, true);
  return configureStore({
    reducer: rootReducer,
    preloadedState: firstState,
    // Turn off the check that all values can be serialised. The state also contains callbacks of dialogs and
    // files of the composer.
    middleware: getDefaults =>
      getDefaults({ serializableCheck: false }).prepend(effects.middleware),
    devTools: false,
  });
}
