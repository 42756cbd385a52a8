import { drawMessageBox, type MessageBox } from './dialog_look';
import { type DialogParent, withDialogs } from './dialog_surface';
import { showErrorBox } from './error_box';

/**
 * Asks a question, in the given window or in one of its own. Answers with the position of the
 * chosen button. Without any browser the text still shows, and the answer is to cancel.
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
