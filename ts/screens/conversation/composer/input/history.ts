import type { ComposerDraft } from '../drafts';

/** The difference between two drafts. Drafts can be long, so the history doesn't store them whole. */
interface Edit {
  start: number;
  removed: string;
  inserted: string;
}

/** The draft after undoing or redoing an edit. `changeEnd` is the index after the changed text. */
interface Step {
  draft: ComposerDraft;
  changeEnd: number;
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

  commit(draft: ComposerDraft): void {
    if (draft === this.#draft) return;
    this.#edits.splice(this.#position, Number.POSITIVE_INFINITY, findEdit(this.#draft, draft));
    this.#position += 1;
    this.#draft = draft;
  }

  undo(): Step | undefined {
    if (this.#position === 0) return undefined;
    this.#position -= 1;
    const { start, removed, inserted } = this.#edits[this.#position];
    return this.#replace(start, inserted.length, removed);
  }

  redo(): Step | undefined {
    if (this.#position === this.#edits.length) return undefined;
    const { start, removed, inserted } = this.#edits[this.#position];
    this.#position += 1;
    return this.#replace(start, removed.length, inserted);
  }

  #replace(start: number, length: number, text: string): Step {
    this.#draft = this.#draft.slice(0, start) + text + this.#draft.slice(start + length);
    return { draft: this.#draft, changeEnd: start + text.length };
  }
}

function findEdit(old: ComposerDraft, now: ComposerDraft): Edit {
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start += 1;
  let same = 0;
  while (same < shorter - start && old.at(-1 - same) === now.at(-1 - same)) same += 1;
  return {
    start,
    removed: old.slice(start, old.length - same),
    inserted: now.slice(start, now.length - same),
  };
}
