/**
 * Access to the store for code outside of components. Until the store is set, and in windows without one,
 * `dispatch` does nothing and `getState` returns undefined.
 */
import type { InboxDispatch, InboxState, InboxStore } from './store';

let store: InboxStore | undefined;

export function setPageStore(newStore: InboxStore): void {
  store = newStore;
}

export function dispatch(action: Parameters<InboxDispatch>[0]): void {
  store?.dispatch(action);
}

export function getState(): InboxState | undefined {
  return store?.getState();
}
