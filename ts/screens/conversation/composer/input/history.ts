/*
 * Keeps the edits of a draft as replaced pieces of text, and rebuilds the earlier or later draft
 * from the current one when undoing or redoing. `#position` counts the edits that are applied;
 * those from there on were undone and wait for `redo`. An edit fits only the draft directly before
 * or after it, so edits are stepped through one at a time, and `#draft` must change together with
 * `#position`.
 */
import type { ComposerDraft } from '../drafts';
import type { SelectedPart } from './content';

/** The difference between two drafts. Drafts can be long, so the history doesn't store them whole. */
interface Difference {
  start: number;
  removed: string;
  inserted: string;
}

interface Edit extends Difference {
  selectedBefore: SelectedPart;
  selectedAfter: SelectedPart;
}

/** The draft and its selection after undoing or redoing an edit. */
interface Step {
  draft: ComposerDraft;
  selected: SelectedPart;
}

/** The undo history: all edits since the chat was opened or its last message was sent. */
export class DraftHistory {
  #draft: ComposerDraft;
  #edits: Edit[] = [];
  #position = 0;

  constructor(initial: ComposerDraft) {
    this.#draft = initial;
  }

  reset(draft: ComposerDraft): void {
    this.#draft = draft;
    this.#edits = [];
    this.#position = 0;
  }

  commit(draft: ComposerDraft, selectedBefore: SelectedPart, selectedAfter: SelectedPart): void {
    // An unchanged draft adds no edit, and so leaves the undone ones available for redoing.
    if (draft === this.#draft) return;
    const edit = { ...findDifference(this.#draft, draft), selectedBefore, selectedAfter };
    // Drops the undone edits, because their indexes belong to drafts that can't follow the new
    // one.
    this.#edits.splice(this.#position, Number.POSITIVE_INFINITY, edit);
    this.#position += 1;
    this.#draft = draft;
  }

  undo(): Step | undefined {
    if (this.#position === 0) return undefined;
    this.#position -= 1;
    const { start, removed, inserted, selectedBefore } = this.#edits[this.#position];
    this.#replace(start, inserted.length, removed);
    return { draft: this.#draft, selected: selectedBefore };
  }

  redo(): Step | undefined {
    if (this.#position === this.#edits.length) return undefined;
    const { start, removed, inserted, selectedAfter } = this.#edits[this.#position];
    this.#position += 1;
    this.#replace(start, removed.length, inserted);
    return { draft: this.#draft, selected: selectedAfter };
  }

  #replace(start: number, length: number, text: string): void {
    this.#draft = this.#draft.slice(0, start) + text + this.#draft.slice(start + length);
  }
}

function findDifference(old: ComposerDraft, now: ComposerDraft): Difference {
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start += 1;
  let same = 0;
  // The limit keeps a character from counting in both the equal start and the equal end. From "aa"
  // to "aaa", `start` is 2 and `same` stays 0, so one "a" is inserted at 2.
  while (same < shorter - start && old.at(-1 - same) === now.at(-1 - same)) same += 1;
  return {
    start,
    removed: old.slice(start, old.length - same),
    inserted: now.slice(start, now.length - same),
  };
}
