/** Shows dialogs in the page of their window, or in a small window if there is none. */

import { openPlainWindow, type PlainWindow } from '../browser/plain_browser';
import type { AppWindow } from '../window/window';
import { DIALOG_STYLES, type DialogAnswer } from './dialog_look';
import { escapeHtml } from './escape_html';

/** The window in which a dialog appears. */
export type DialogParent = Pick<AppWindow, 'isPageThere' | 'show' | 'showDialog'> & {
  on(event: 'focus', listener: () => void): unknown;
  off(event: 'focus', listener: () => void): unknown;
};

export type Ask = (html: string) => Promise<DialogAnswer>;

const CLOSED: DialogAnswer = { button: '', fields: {} };
const LOOK = { backgroundColor: '#1e1e1e', bounds: { width: 480, height: 240 } };

const WINDOW_STYLES = `
body { margin: 0; background: ${LOOK.backgroundColor}; color-scheme: dark; overflow: hidden; }
${DIALOG_STYLES}
.dialog { width: 100%; max-width: none; border: 0; border-radius: 0; box-shadow: none; }
.dialog pre, .dialog .folders { max-height: 300px; }`;

/**
 * Calls `use` with a function `ask`, which shows a dialog and resolves to the answer. `use` may call it
 * several times. All these dialogs appear in the same window.
 */
export function withDialogs<Result>(
  title: string,
  parent: DialogParent | undefined,
  use: (ask: Ask) => Promise<Result>,
): Promise<Result> {
  if (!parent?.isPageThere) return withDialogWindow(title, undefined, use);
  return use(async html => {
    await parent.show();
    // If the page is closed or reloaded, the dialog closes.
    return parent.showDialog(html).catch(() => CLOSED);
  });
}

/** Like `withDialogs`, but in a separate window, which stays in front of its parent. */
export async function withDialogWindow<Result>(
  title: string,
  parent: DialogParent | undefined,
  use: (ask: Ask) => Promise<Result>,
): Promise<Result> {
  const window = await openPlainWindow(LOOK);
  const closed = window.session.closed.then(() => CLOSED);
  const comeToFront = () => window.session.sendIfOpen('Page.bringToFront');
  parent?.on('focus', comeToFront);
  try {
    return await use(html => Promise.race([closed, askInWindow(window, title, html)]));
  } finally {
    parent?.off('focus', comeToFront);
    await window.end();
  }
}

/** Shows a dialog in a window of its own, and sets the window's height to that of the dialog. */
export async function askInWindow(
  window: PlainWindow,
  title: string,
  html: string,
): Promise<DialogAnswer> {
  const { session } = window;
  const page = `<!doctype html><title>${escapeHtml(title)}</title><style>${WINDOW_STYLES}</style><body><div class="dialog">${html}</div>`;
  const bounds = (await window.run(`{
    document.open();
    document.write(${JSON.stringify(page)});
    document.close();
    globalThis.answer = new Promise(resolve => {
      const form = document.querySelector('form');
      // Only listen for clicks, because pressing Enter triggers a click on a button as well.
      form.onclick = event => {
        const button = event.target.closest('button');
        if (!button) return;
        event.preventDefault();
        const fields = {};
        for (const [name, value] of new FormData(form)) (fields[name] ??= []).push(value);
        resolve({ button: button.value, fields });
      };
      addEventListener('keydown', ({ key }) => {
        if (key === 'Escape') resolve({ button: '', fields: {} });
      });
    });
    document.querySelector('[autofocus]')?.focus();
    const { offsetWidth, offsetHeight } = document.querySelector('.dialog');
    const height = offsetHeight + outerHeight - innerHeight;
    ({
      height,
      left: screen.availLeft + Math.round((screen.availWidth - offsetWidth) / 2),
      top: screen.availTop + Math.round((screen.availHeight - height) / 2),
    })}`)) as { height: number; left: number; top: number };
  const { windowId } = await session.send('Browser.getWindowForTarget');
  await session.send('Browser.setWindowBounds', { windowId, bounds });
  return (await window.run('answer')) as DialogAnswer;
}
