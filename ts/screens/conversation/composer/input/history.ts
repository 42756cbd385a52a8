import type { ComposerDraft } from '../drafts';

/** Every draft since the chat was opened, and where in them undoing has led. */
export class DraftHistory {
  readonly #drafts: ComposerDraft[];
  #position = 0;

  constructor(initial: ComposerDraft) {
    this.#drafts = [initial];
  }

  commit(draft: ComposerDraft): void {
    this.#position += 1;
    this.#drafts.splice(this.#position, Number.POSITIVE_INFINITY, draft);
  }

  /** Also brings back what was emptied from outside, as a sent message is. */
  undo(current: ComposerDraft): ComposerDraft {
    if (this.#drafts[this.#position] === current) {
      this.#position = Math.max(this.#position - 1, 0);
    }
    return this.#drafts[this.#position];
  }

  redo(current: ComposerDraft): ComposerDraft {
    if (this.#position === this.#drafts.length - 1) return current;
    this.#position += 1;
    return this.#drafts[this.#position];
  }
}
