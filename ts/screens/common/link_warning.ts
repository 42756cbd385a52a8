import { updateOpenUrlModal } from '../../store/dialogs/slice';
import type { InboxDispatch } from '../../store/store';

/** The way to every page on the web: its whole address is seen before it leads anywhere. */
export function showLinkVisitWarningDialog(urlToOpen: string, dispatch: InboxDispatch): void {
  dispatch(updateOpenUrlModal({ urlToOpen }));
}
