/** What follows from changes of the store. */
import { effects } from '../../store/effects';
import type { InboxState } from '../../store/store';
import { closeContextMenus } from '../../ui/menus/context_menus';

const countDialogs = (state: unknown) => (state as InboxState).modals.modalStack.length;

effects.startListening({
  predicate: (_, now, before) => countDialogs(now) > countDialogs(before),
  effect: closeContextMenus,
});
