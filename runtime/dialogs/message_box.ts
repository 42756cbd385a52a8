import { drawMessageBox, type MessageBox } from './dialog_look';
import { type DialogParent, withDialogs } from './dialog_surface';
import { showErrorBox } from './error_box';

/**
 * Shows a message in the given window or in a separate one. Resolves to the index of the pressed button. If
 * no browser works, shows the text without a browser and returns `cancelId`.
 */
export async function showMessageBox(box: MessageBox, parent?: DialogParent): Promise<number> {
  const { title = box.message, message, detail = '', defaultId = 0, cancelId = defaultId } = box;
  try {
    const { button } = await withDialogs(title, parent, ask => ask(drawMessageBox(box)));
    return button === '' ? cancelId : Number(button);
  } catch (error) {
    console.error('The message box could not be drawn:', error);
    await showErrorBox(title, `${message}\n\n${detail}`.trim());
    return cancelId;
  }
}
