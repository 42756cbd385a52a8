/** Draws the main process's dialogs in the page. */
import { DIALOG_STYLES, type DialogAnswer } from '../dialogs/dialog_look';
import { ownHandlers } from './connect';
import { addStyles, layer } from './layer';
import { closeMenu } from './menu_popup';

addStyles(layer, DIALOG_STYLES);
ownHandlers.handle('runtime:show-dialog', showDialog);

/**
 * Shows a dialog and resolves to the user's answer. `html` comes from the runtime, which has escaped all
 * text.
 */
function showDialog(html: string): Promise<DialogAnswer> {
  closeMenu();
  const dialog = document.createElement('dialog');
  dialog.className = 'dialog';
  dialog.role = 'alertdialog';
  dialog.innerHTML = html;
  layer.append(dialog);
  dialog.showModal();
  return new Promise(resolve => {
    dialog.addEventListener('close', () => {
      resolve({ button: dialog.returnValue, fields: readFields(dialog) });
      dialog.remove();
    });
  });
}

function readFields(dialog: HTMLElement): DialogAnswer['fields'] {
  const fields: DialogAnswer['fields'] = {};
  for (const [name, value] of new FormData(dialog.querySelector('form') ?? undefined)) {
    fields[name] = [...(fields[name] ?? []), String(value)];
  }
  return fields;
}
