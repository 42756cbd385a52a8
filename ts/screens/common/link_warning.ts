import { updateOpenUrlModal } from '../../store/dialogs/slice';
import type { InboxDispatch } from '../../store/store';

/** Shows the whole address and asks before opening it. Use this for all web pages. */
export function showLinkVisitWarningDialog(urlToOpen: string, dispatch: InboxDispatch): void {
  dispatch(updateOpenUrlModal({ urlToOpen }));
}
