/**
 * Makes an element editable, with text and mentions. Leaves most of the editing to the browser, but handles
 * pasting, undo and redo, and copying itself.
 */
import debounce from 'lodash/debounce.js';
import { nameKey } from '../../../../ui/keyboard/is_shortcut_pressed';
import type { ComposerDraft } from '../drafts';
import { findEnd, getCaretRect, toRange } from './caret';
import {
  findPlace,
  flattenLines,
  keepLastLineOpen,
  readContent,
  settleLastLine,
  writeContent,
} from './content';
import { DraftHistory } from './history';

const SPELLING_PAUSE_MS = 600;
const PASTING = ['insertFromPaste', 'insertFromDrop'];

export class Editor {
  readonly #element: HTMLElement;
  readonly #tellChange: (draft: ComposerDraft) => void;
  readonly #history: DraftHistory;
  readonly #listeners = new AbortController();
  #draft: ComposerDraft;
  /** The last selection in the element. Kept while the focus is elsewhere. */
  #selection: Range;

  constructor(
    element: HTMLElement,
    draft: ComposerDraft,
    tellChange: (draft: ComposerDraft) => void,
  ) {
    this.#element = element;
    this.#tellChange = tellChange;
    this.#history = new DraftHistory(draft);
    this.#draft = draft;
    writeContent(element, draft);
    this.#selection = findEnd(element);
    this.#listen();
  }

  destroy(): void {
    this.#listeners.abort();
  }

  /** Shows a draft that was changed by other code. Does nothing if the editor already shows it. */
  show(draft: ComposerDraft): void {
    if (draft === this.#draft) return;
    // The field is emptied after its message was sent. Undoing must not bring the message back.
    if (draft) this.#history.commit(draft);
    else this.#history.reset(draft);
    this.#write(draft);
    this.#select(findEnd(this.#element));
  }

  /** Focuses the element and restores the selection. */
  focus(): void {
    if (this.#hasFocus()) return;
    const selection = this.#selection;
    this.#element.focus();
    this.#select(selection);
  }

  getCaret(): Range {
    this.#rememberSelection();
    return this.#selection;
  }

  /**
   * Inserts content at the caret. It replaces the selection and the given number of characters before it, as
   * when a mention replaces "@bo".
   */
  typeAtCaret(content: string | Node, previousCharactersToRemove = 0): void {
    const range = this.getCaret();
    settleLastLine(this.#element);
    const { startContainer, startOffset } = range;
    if (previousCharactersToRemove > 0) {
      range.setStart(startContainer, Math.max(startOffset - previousCharactersToRemove, 0));
    }
    range.deleteContents();
    range.insertNode(typeof content === 'string' ? new Text(content) : content);
    range.collapse(false);
    this.#element.normalize();
    // Move the caret into the text before it. Between two nodes it has no rectangle, and measuring it there
    // would lay out the whole text once more.
    const before = range.startContainer.childNodes[range.startOffset - 1];
    if (before instanceof Text) range.setStart(before, before.length);
    range.collapse(true);
    keepLastLineOpen(this.#element);
    this.#select(range);
    this.#noteChange();
  }

  #listen(): void {
    const { signal } = this.#listeners;
    const listen = <Name extends keyof HTMLElementEventMap>(
      name: Name,
      handle: (event: HTMLElementEventMap[Name]) => void,
    ) => this.#element.addEventListener(name, handle, { signal });

    listen('beforeinput', event => this.#takeOver(event));
    listen('input', event => {
      this.#hideSpellcheckLines();
      if ((event as InputEvent).isComposing) this.#tell(readContent(this.#element));
      else this.#noteChange();
    });
    listen('compositionend', () => {
      const caret = this.getCaret();
      const place = flattenLines(this.#element, caret);
      if (place !== caret) this.#select(place);
      this.#noteChange();
    });
    listen('keydown', event => this.#moveInHistory(event));
    listen('copy', copy);
    listen('cut', event => {
      copy(event);
      if (!this.getCaret().collapsed) this.typeAtCaret('');
    });
    listen('click', ({ detail }) => {
      if (detail === 3) getSelection()?.selectAllChildren(this.#element);
    });
    document.addEventListener('selectionchange', () => this.#rememberSelection(), { signal });
  }

  #takeOver(event: InputEvent): void {
    const { inputType, data } = event;
    if (inputType === 'historyUndo' || inputType === 'historyRedo') {
      event.preventDefault();
      this.#apply(inputType === 'historyUndo' ? 'undo' : 'redo');
    } else if (
      PASTING.includes(inputType) ||
      (inputType === 'insertText' && /[\r\n]/.test(data ?? ''))
    ) {
      // Insert the lines ourselves, because the browser would wrap each line in an element.
      event.preventDefault();
      const [place] = event.getTargetRanges();
      if (place) this.#select(toRange(place));
      this.typeAtCaret((data ?? '').replace(/\r\n?/g, '\n'));
    }
  }

  #moveInHistory(event: KeyboardEvent): void {
    const { altKey, ctrlKey, metaKey, shiftKey } = event;
    if (altKey || (!ctrlKey && !metaKey)) return;
    const key = nameKey(event);
    const isRedo = key === 'y' || (shiftKey && key === 'z');
    if (!isRedo && key !== 'z') return;
    event.preventDefault();
    this.#apply(isRedo ? 'redo' : 'undo');
  }

  #apply(step: 'redo' | 'undo'): void {
    const result = this.#history[step]();
    if (!result) return;
    this.#write(result.draft);
    this.#select(findPlace(this.#element, result.changeEnd));
    this.#tellChange(result.draft);
  }

  #write(draft: ComposerDraft): void {
    this.#draft = draft;
    writeContent(this.#element, draft);
  }

  #noteChange(): void {
    const draft = readContent(this.#element);
    // Remove elements that the browser leaves in an empty field, because they would hide the placeholder.
    if (!draft) this.#element.replaceChildren();
    this.#history.commit(draft);
    this.#tell(draft);
  }

  #tell(draft: ComposerDraft): void {
    if (draft === this.#draft) return;
    this.#draft = draft;
    this.#tellChange(draft);
  }

  #hasFocus(): boolean {
    return document.activeElement === this.#element;
  }

  /** Selects a range. If the element doesn't have the focus, the range is only stored for later. */
  #select(range: Range): void {
    this.#selection = range;
    if (!this.#hasFocus()) return;
    getSelection()?.removeAllRanges();
    getSelection()?.addRange(range);
    this.#scrollToCaret();
  }

  /** The browser scrolls to the caret only when it inserts the text itself. */
  #scrollToCaret(): void {
    const caret = getCaretRect(this.#selection);
    const field = this.#element.getBoundingClientRect();
    if (caret.bottom > field.bottom) this.#element.scrollTop += caret.bottom - field.bottom;
    else if (caret.top < field.top) this.#element.scrollTop -= field.top - caret.top;
  }

  #rememberSelection(): void {
    const selection = getSelection();
    if (!this.#hasFocus() || !selection?.rangeCount) return;
    const range = selection.getRangeAt(0);
    if (this.#element.contains(range.startContainer)) this.#selection = range.cloneRange();
  }

  /** Hides spelling marks until the user pauses, since an unfinished word is no mistake. */
  #hideSpellcheckLines(): void {
    this.#element.classList.add('spellcheck-hidden');
    this.#showSpellcheckLines();
  }

  readonly #showSpellcheckLines = debounce(
    () => this.#element.classList.remove('spellcheck-hidden'),
    SPELLING_PAUSE_MS,
  );
}

/** Copies the plain text only, because the markup contains the account ids of mentioned people. */
function copy(event: ClipboardEvent): void {
  event.preventDefault();
  const text = String(getSelection() ?? '');
  if (text) event.clipboardData?.setData('text/plain', text);
}
