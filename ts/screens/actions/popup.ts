import type { DialogOptions } from '../../shared/dialogs';
import { updateLocalizedPopupDialog } from '../../store/dialogs/slice';
import type { InboxDispatch } from '../../store/store';
import { log } from '../../util/logger';

/** A popup without text or without a button could not be closed by everybody, so it is not opened. */
export function showLocalizedPopupDialog(
  popup: DialogOptions['localizedPopupDialog'],
  dispatch: InboxDispatch,
): void {
  const { title, description, overrideButtons } = popup;
  if (title?.token && description?.token && overrideButtons?.length !== 0) {
    dispatch(updateLocalizedPopupDialog(popup));
  } else {
    log.error('a popup without text or button was not opened', title?.token, description?.token);
  }
}
