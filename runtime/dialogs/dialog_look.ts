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

type FileList = {
  title: string;
  folder: string;
  folders: string[];
  /** The files to choose from. */
  files: string[];
  canChooseMany?: boolean;
  /** The suggested file name. Only set in dialogs for saving. */
  name?: string;
  complaint?: string;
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
.dialog pre, .dialog .files {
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
.dialog .files { display: flex; flex-direction: column; height: 260px; padding: 4px; }
.dialog .files button { border: 0; background: none; padding: 5px 8px; text-align: start; }
.dialog .files button:not([value='..'])::after { content: '/'; }
.dialog .files [value='..']::before { content: '↑'; margin-inline-end: 8px; }
.dialog .files label { padding: 5px 8px; }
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

export function drawFileList({
  title,
  folder,
  folders,
  files,
  canChooseMany,
  name,
  complaint = '',
}: FileList): string {
  const type = canChooseMany ? 'checkbox' : 'radio';
  const field = (label: string, fieldName: string, value: string) =>
    `<input name="${fieldName}" aria-label="${label}" value="${escapeHtml(value)}" spellcheck="false" autofocus>`;
  return `<form method="dialog">
    <button value="accept" hidden></button>
    ${name === undefined ? field('Folder', 'folder', folder) : field('File', 'file', name)}
    <div class="files">
      <button value="..">${escapeHtml(folder)}</button>
      ${folders.map(entry => `<button value="./${escapeHtml(entry)}">${escapeHtml(entry)}</button>`).join('')}
      ${files.map(entry => `<label><input type="${type}" name="file" value="${escapeHtml(entry)}"> ${escapeHtml(entry)}</label>`).join('')}
    </div>
    <p class="complaint" role="alert">${escapeHtml(complaint)}</p>
    <footer>
      <button value="">Cancel</button>
      <button value="accept" class="default">${escapeHtml(title)}</button>
    </footer>
  </form>`;
}
