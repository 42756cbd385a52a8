import { freeze } from '@reduxjs/toolkit';
import type { ConversationModelProps } from '../../shared/conversation_records';

export type ReduxConversationType = ConversationModelProps & {
  /** True while the first messages of a new community are fetched. */
  isInitialFetchingInProgress?: boolean;
};

/** An immutable map of all conversations by their id. `with` and `without` return a changed copy. */
export interface ConversationLookup {
  readonly size: number;
  get(id: string | undefined): ReduxConversationType | undefined;
  values(): Iterable<ReduxConversationType>;
  with(changed: ReduxConversationType[]): ConversationLookup;
  without(ids: string[]): ConversationLookup;
}

type ById = ReadonlyMap<string, ReduxConversationType | undefined>;

const MOST_CHANGES = 200;

/**
 * All copies of the lookup share one large map, because copying ten thousand conversations for each new
 * message would be too slow. Each copy also has a small map of its own changes. There, `undefined` marks a
 * removed conversation.
 */
class Lookup implements ConversationLookup {
  readonly #all: ById;
  readonly #changes: ById;
  readonly size: number;

  constructor(all: ById, changes: ById, size: number) {
    this.#all = all;
    this.#changes = changes;
    this.size = size;
    Object.freeze(this);
  }

  get(id: string | undefined) {
    if (id === undefined) return undefined;
    return this.#changes.has(id) ? this.#changes.get(id) : this.#all.get(id);
  }

  *values() {
    for (const id of this.#all.keys()) {
      const one = this.get(id);
      if (one) yield one;
    }
    for (const [id, one] of this.#changes) if (one && !this.#all.has(id)) yield one;
  }

  with(changed: ReduxConversationType[]) {
    return this.change(changed.map(one => [one.id, freeze(one, true)]));
  }

  without(ids: string[]) {
    return this.change(ids.map(id => [id, undefined]));
  }

  private change(entries: Array<[string, ReduxConversationType | undefined]>): Lookup {
    let { size } = this;
    const changes = new Map(this.#changes);
    for (const [id, one] of new Map(entries)) {
      size += Number(one !== undefined) - Number(this.get(id) !== undefined);
      changes.set(id, one);
    }
    if (changes.size <= MOST_CHANGES) return new Lookup(this.#all, changes, size);
    const current = new Lookup(this.#all, changes, size).values();
    return new Lookup(new Map(Array.from(current, one => [one.id, one])), new Map(), size);
  }
}

export const NO_CONVERSATIONS: ConversationLookup = new Lookup(new Map(), new Map(), 0);
