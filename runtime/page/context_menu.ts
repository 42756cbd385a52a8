/** Prevents the browser's context menu and reports right clicks, so that the application can show its own. */
import type { PageTextContext } from '../channel/own_contract';
import { ownHandlers } from './connect';
import { openMenu } from './menu_popup';
import { notifyRuntime } from './own_calls';
import { preventUnseen } from './prevent';
import { findWord, replaceWord, type Word } from './words';

const TEXT_FIELDS =
  'textarea, input:is([type=text], [type=search], [type=url], [type=email], [type=tel], [type=password], [type=number], :not([type]))';

let word: Word | undefined;

window.addEventListener('contextmenu', reportContextMenu, { capture: true });
ownHandlers.handle('runtime:pop-up-menu', (items, place) => openMenu({ items, place }));
ownHandlers.listen('runtime:replace-word', text => {
  if (word) replaceWord(word, text);
  word = undefined;
});

function reportContextMenu(event: MouseEvent): void {
  const isPreventedByPage = preventUnseen(event);
  // In a shadow tree, `event.target` is not the field itself. `composedPath` returns the field, but only
  // until the event has ended.
  const [target] = event.composedPath();
  // Wait until all listeners of the page have run, since any of them may prevent the menu.
  setTimeout(() => {
    if (!isPreventedByPage()) notifyRuntime('runtime:context-menu', describeText(target, event));
  });
}

function describeText(
  target: EventTarget,
  { clientX: x, clientY: y }: MouseEvent,
): PageTextContext {
  const field = findField(target);
  const isEditable = field
    ? !field.readOnly && !field.disabled
    : target instanceof HTMLElement && target.isContentEditable;
  word = isEditable ? findWord(x, y) : undefined;
  const selectionText = document.getSelection()?.toString() ?? '';
  const isSecret = field?.type === 'password';
  const canCopy = selectionText !== '' && !isSecret;
  return {
    x,
    y,
    selectionText: isSecret ? '' : selectionText,
    isEditable,
    word: isSecret ? '' : (word?.text ?? ''),
    canUndo: isEditable && document.queryCommandEnabled('undo'),
    canRedo: isEditable && document.queryCommandEnabled('redo'),
    canCut: isEditable && canCopy,
    canCopy,
    canPaste: isEditable,
    canSelectAll: true,
  };
}

function findField(target: EventTarget): HTMLInputElement | HTMLTextAreaElement | null {
  return target instanceof Element ? target.closest(TEXT_FIELDS) : null;
}
