/** The dialogs about an update. Closing one without an answer means "Later". */
import { type MessageBox, showMessageBox } from '../../../runtime';
import { tr, tStripped } from '../../localization/locale_tools';

import { getMainWindow } from '../windows/main_window';

/**
 * The user's consent to download: true for the download button, false for "Later", and undefined
 * if there was no main window to ask in.
 */
export function offerDownload(version: string): Promise<boolean | undefined> {
  return ask(tStripped('updateNewVersionDescription', { version }), tr('download'));
}

export function offerRestart(): Promise<boolean | undefined> {
  return ask(tr('updateDownloaded'), tr('restart'));
}

export async function showFailure(): Promise<void> {
  const message = tStripped('updateErrorDescription');
  await show({ kind: 'error', title: tr('updateError'), message, buttons: [tr('okay')] });
}

/**
 * Turns the index of the chosen button into an answer: 0, the first button, gives true, and 1
 * gives false. Both `defaultId` and `cancelId` are 1, so agreeing takes a deliberate choice.
 */
async function ask(message: string, yes: string): Promise<boolean | undefined> {
  const buttons = [yes, tr('later')];
  const title = tr('updateVessa');
  const choice = await show({ kind: 'info', title, message, buttons, defaultId: 1, cancelId: 1 });
  return choice === undefined ? undefined : choice === 0;
}

/**
 * Without a main window, this resolves to undefined and shows nothing.
 */
async function show(box: MessageBox): Promise<number | undefined> {
  const window = getMainWindow();
  return window && showMessageBox(box, window);
}
