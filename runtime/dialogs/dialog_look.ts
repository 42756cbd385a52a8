/**
 * Creates the HTML of dialogs. They are shown in the page of a window or in a separate window. Escapes all
 * text.
 */
import { escapeHtml } from './escape_html';

export type MessageBox = {
  kind?: 'info' | 'warning' | 'error';
  title?: string;
  message: string;
  /** A further text. The user can scroll it if it is long. */
  detail?: string;
  buttons: string[];
  defaultId?: number;
  /** The index of the button that counts as pressed if the user presses Escape or closes the dialog. */
  cancelId?: number;
};

export type DialogAnswer = {
  /** The value of the pressed button, or an empty text if the dialog was closed. */
  button: string;
  fields: Record<string, string[]>;
};

type Folder = {
  title: string;
  folder: string;
  /** The names of the folders inside it. */
  folders: string[];
  /** The suggested name of the file. */
  name: string;
  complaint: string;
};

export const DIALOG_STYLES = `
.dialog {
  box-sizing: border-box;
  width: 480px;
  max-width: calc(100vw - 32px);
  padding: 20px;
  border: 1px solid var(--menu-border, #3a3a3a);
  border-radius: 12px;
  background: var(--menu-background, #1e1e1e);
  color: var(--menu-text, #f0f0f0);
  font: 14px/1.45 system-ui, sans-serif;
  box-shadow: 0 12px 48px rgb(0 0 0 / 45%);
  user-select: text;
}
.dialog::backdrop { background: rgb(0 0 0 / 45%); }
.dialog * { box-sizing: border-box; scrollbar-color: rgb(128 128 128 / 60%) transparent; }
.dialog form { display: flex; flex-direction: column; gap: 12px; margin: 0; }
.dialog h1 { margin: 0; font-size: 16px; font-weight: 600; overflow-wrap: anywhere; }
.dialog p { margin: 0; white-space: pre-wrap; overflow-wrap: anywhere; }
.dialog .sign {
  float: inline-start;
  width: 24px;
  height: 24px;
  margin-inline-end: 12px;
  border-radius: 12px;
  background: #3b82f6;
  color: #fff;
  font-weight: 700;
  line-height: 24px;
  text-align: center;
}
.dialog .warning { background: #b45309; }
.dialog .error { background: #c62828; }
.dialog pre, .dialog .folders {
  max-height: 40vh;
  margin: 0;
  padding: 10px 12px;
  overflow: auto;
  border-radius: 8px;
  background: rgb(128 128 128 / 14%);
}
.dialog pre { font: 12px/1.5 ui-monospace, monospace; white-space: pre-wrap; overflow-wrap: anywhere; }
.dialog footer { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; margin-top: 4px; }
.dialog button, .dialog input {
  padding: 7px 16px;
  border: 1px solid var(--menu-border, #3a3a3a);
  border-radius: 8px;
  background: rgb(128 128 128 / 14%);
  color: inherit;
  font: inherit;
}
.dialog button:hover, .dialog button.default { background: var(--menu-highlight, #3d3d3d); }
.dialog :focus-visible { outline: 2px solid #3b82f6; outline-offset: 1px; }
.dialog .folders { display: flex; flex-direction: column; height: 260px; padding: 4px; }
.dialog .folders button { border: 0; background: none; padding: 5px 8px; text-align: start; }
.dialog .folders button:not([value='..'])::after { content: '/'; }
.dialog .folders [value='..']::before { content: '↑'; margin-inline-end: 8px; }
.dialog .complaint { color: #e5534b; }
`;

export function drawMessageBox({
  kind = 'info',
  message,
  detail,
  buttons,
  defaultId = 0,
}: MessageBox): string {
  const sign = { info: 'i', warning: '!', error: '×' }[kind];
  return `<form method="dialog">
    <div><span class="sign ${kind}" aria-hidden="true">${sign}</span><p>${escapeHtml(message)}</p></div>
    ${detail ? `<pre tabindex="0">${escapeHtml(detail)}</pre>` : ''}
    <footer>${buttons
      .map((label, id) => {
        const isDefault = id === defaultId ? 'class="default" autofocus' : '';
        return `<button value="${id}" ${isDefault}>${escapeHtml(label)}</button>`;
      })
      .join('')}</footer>
  </form>`;
}

/** Returns the HTML of the dialog in which the user chooses where to save a file. */
export function drawFolder({ title, folder, folders, name, complaint }: Folder): string {
  return `<form method="dialog">
    <button value="accept" hidden></button>
    <input name="file" aria-label="File" value="${escapeHtml(name)}" spellcheck="false" autofocus>
    <div class="folders">
      <button value="..">${escapeHtml(folder)}</button>
      ${folders.map(entry => `<button value="./${escapeHtml(entry)}">${escapeHtml(entry)}</button>`).join('')}
    </div>
    <p class="complaint" role="alert">${escapeHtml(complaint)}</p>
    <footer>
      <button value="">Cancel</button>
      <button value="accept" class="default">${escapeHtml(title)}</button>
    </footer>
  </form>`;
}
