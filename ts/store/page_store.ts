/**
 * The page's store, for functions that are no component. Before the page has one, and in windows that
 * never have one, nothing happens and there is no state.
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
