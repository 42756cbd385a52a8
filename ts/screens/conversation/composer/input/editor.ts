/**
 * Makes an element editable, with text and mentions. Leaves most of the editing to the browser, but handles
 * pasting, undo and redo, and copying itself.
 */
import debounce from 'lodash/debounce.js';
import { nameKey } from '../../../../ui/keyboard/is_shortcut_pressed';
import {
  copySelectedText,
  dragSelectedText,
  noteSelectedText,
  publishPastedText,
} from '../../../common/message_text/selected_text';
import type { ComposerDraft } from '../drafts';
import { findEnd, getCaretRect, toRange } from './caret';
import {
  findSelection,
  findSplitMention,
  keepLastLineOpen,
  readContent,
  readSelection,
  type SelectedPart,
  settleLastLine,
  tidyContent,
  writeContent,
} from './content';
import { DraftHistory } from './history';

const SPELLING_PAUSE_MS = 600;
const PASTING = ['insertFromPaste', 'insertFromDrop'];
const NEW_LINES = ['insertLineBreak', 'insertParagraph'];
const DELETING_FORWARD = ['deleteContentForward', 'deleteWordForward'];

/**
 * What the last editor contained when it was closed. If the next one begins with the same draft, the caret stays
 * where it was. The user may be typing while their chat is merged with another one.
 */
let closed: { draft: ComposerDraft; selected: SelectedPart } | undefined;

export class Editor {
  readonly #element: HTMLElement;
  readonly #tellChange: (draft: ComposerDraft) => void;
  readonly #tellSelection: () => void;
  readonly #history: DraftHistory;
  readonly #listeners = new AbortController();
  #draft: ComposerDraft;
  /** The last selection in the element. Kept while the focus is elsewhere. */
  #selection: Range;
  /** The end of the selection that moves when the user extends it. */
  #focus: [node: Node | null, offset: number] = [null, 0];
  /** The selection before the current edit, which undoing restores. */
  #selectedBefore: SelectedPart = { start: 0, end: 0 };

  constructor(
    element: HTMLElement,
    draft: ComposerDraft,
    tellChange: (draft: ComposerDraft) => void,
    tellSelection: () => void,
  ) {
    this.#element = element;
    this.#tellChange = tellChange;
    this.#tellSelection = tellSelection;
    this.#history = new DraftHistory(draft);
    this.#draft = draft;
    writeContent(element, draft);
    this.#selection =
      closed?.draft === draft ? findSelection(element, closed.selected) : findEnd(element);
    this.#listen();
  }

  destroy(): void {
    closed = { draft: this.#draft, selected: readSelection(this.#element, this.getCaret()) };
    this.#listeners.abort();
  }

  /** Shows a draft that was changed by other code. Does nothing if the editor already shows it. */
  show(draft: ComposerDraft): void {
    if (draft === this.#draft) return;
    this.#beginEdit();
    this.#write(draft);
    this.#select(findEnd(this.#element));
    // The field is emptied after its message was sent. Undoing must not bring the message back.
    if (draft) this.#endEdit(draft);
    else this.#history.reset(draft);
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
    this.#beginEdit();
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

    listen('beforeinput', event => {
      if (!event.isComposing) this.#beginEdit();
      this.#takeOver(event);
    });
    listen('input', event => {
      this.#hideSpellcheckLines();
      if ((event as InputEvent).isComposing) this.#tell(readContent(this.#element));
      else this.#noteChange();
    });
    listen('compositionstart', () => this.#beginEdit());
    listen('compositionend', () => this.#noteChange());
    listen('keydown', event => {
      // The browser reports a moved caret late.
      this.#rememberSelection();
      this.#moveInHistory(event);
    });
    listen('copy', copySelectedText);
    listen('dragstart', dragSelectedText);
    listen('cut', event => {
      copySelectedText(event);
      if (!this.getCaret().collapsed) this.typeAtCaret('');
    });
    listen('click', ({ detail }) => {
      if (detail === 3) getSelection()?.selectAllChildren(this.#element);
    });
    const handleSelection = () => {
      noteSelectedText();
      if (!this.#hasFocus()) return;
      this.#rememberSelection();
      this.#tellSelection();
    };
    document.addEventListener('selectionchange', handleSelection, { signal });
  }

  #takeOver(event: InputEvent): void {
    const { inputType, data } = event;
    if (inputType === 'historyUndo' || inputType === 'historyRedo') {
      event.preventDefault();
      this.#apply(inputType === 'historyUndo' ? 'undo' : 'redo');
    } else if (
      PASTING.includes(inputType) ||
      NEW_LINES.includes(inputType) ||
      (inputType === 'insertText' && /[\r\n]/.test(data ?? ''))
    ) {
      // Insert lines ourselves, because the browser would wrap each pasted line in an element, and add two new
      // lines after a mention.
      event.preventDefault();
      const [place] = event.getTargetRanges();
      if (place) this.#select(toRange(place));
      const text = NEW_LINES.includes(inputType) ? '\n' : publishPastedText(data ?? '');
      this.typeAtCaret(text.replace(/\r\n?/g, '\n'));
    } else if (DELETING_FORWARD.includes(inputType)) {
      const caret = this.getCaret();
      const mention = caret.collapsed && findSplitMention(caret.endContainer, caret.endOffset + 1);
      if (!mention) return;
      event.preventDefault();
      caret.setEndAfter(mention);
      this.#select(caret);
      this.typeAtCaret('');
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
    this.#select(findSelection(this.#element, result.selected));
    this.#tellChange(result.draft);
  }

  #write(draft: ComposerDraft): void {
    this.#draft = draft;
    writeContent(this.#element, draft);
  }

  #beginEdit(): void {
    this.#selectedBefore = readSelection(this.#element, this.getCaret());
  }

  #endEdit(draft: ComposerDraft): void {
    const selectedAfter = readSelection(this.#element, this.getCaret());
    this.#history.commit(draft, this.#selectedBefore, selectedAfter);
  }

  #noteChange(): void {
    const selection = this.getCaret();
    const tidied = tidyContent(this.#element, selection);
    if (tidied !== selection) this.#select(tidied);
    const draft = readContent(this.#element);
    // Remove elements that the browser leaves in an empty field, because they would hide the placeholder.
    if (!draft) this.#element.replaceChildren();
    this.#endEdit(draft);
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
    if (!this.#element.contains(range.startContainer)) return;
    this.#leaveMention(selection);
    this.#selection = selection.getRangeAt(0).cloneRange();
    this.#focus = [selection.focusNode, selection.focusOffset];
  }

  /**
   * Moves the caret over a mention as over a single character. Also moves it out of the mention, where the browser
   * may put it when a composition is cancelled.
   */
  #leaveMention(selection: Selection): void {
    const { focusNode: text, focusOffset: offset, isCollapsed } = selection;
    const entered = isCollapsed && text?.parentElement?.closest('[data-user-id]');
    const mention = entered || findSplitMention(text, offset);
    if (!text || !mention) return;
    const [lastNode, lastOffset] = this.#focus;
    const isMovingOn = entered || (lastNode === text && lastOffset === offset - 1);
    const next = document.createRange();
    if (isMovingOn) next.setStartAfter(mention);
    else next.setStart(text, offset - 1);
    const { startContainer, startOffset } = next;
    if (isCollapsed) selection.collapse(startContainer, startOffset);
    else selection.extend(startContainer, startOffset);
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
