import { updateOpenUrlModal } from '../../store/dialogs/slice';
import type { InboxDispatch } from '../../store/store';

/** Shows the whole address and asks before opening it. Call this instead of opening a web page directly. */
export function showLinkVisitWarningDialog(urlToOpen: string, dispatch: InboxDispatch): void {
  dispatch(updateOpenUrlModal({ urlToOpen }));
}
