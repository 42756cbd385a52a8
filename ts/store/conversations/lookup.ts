import { freeze } from '@reduxjs/toolkit';
import type { ConversationModelProps } from '../../shared/conversation_records';

export type ReduxConversationType = ConversationModelProps & {
  /** a community's first messages are on their way */
  isInitialFetchingInProgress?: boolean;
};

/**
 * All conversations by their id, none of them ever changed in place. Reducers get this object itself and
 * no draft of it: with ten thousand chats a draft costs several times as much as the copy made here.
 */
export interface ConversationLookup {
  readonly size: number;
  get(id: string | undefined): ReduxConversationType | undefined;
  values(): Iterable<ReduxConversationType>;
  with(changed: ReduxConversationType[]): ConversationLookup;
  without(ids: string[]): ConversationLookup;
}

class Lookup implements ConversationLookup {
  readonly #byId: ReadonlyMap<string, ReduxConversationType>;

  constructor(byId: ReadonlyMap<string, ReduxConversationType>) {
    this.#byId = byId;
    Object.freeze(this);
  }

  get size() {
    return this.#byId.size;
  }

  get(id: string | undefined) {
    return id === undefined ? undefined : this.#byId.get(id);
  }

  values() {
    return this.#byId.values();
  }

  with(changed: ReduxConversationType[]) {
    const byId = new Map(this.#byId);
    for (const one of changed) byId.set(one.id, freeze(one, true));
    return new Lookup(byId);
  }

  without(ids: string[]) {
    const byId = new Map(this.#byId);
    for (const id of ids) byId.delete(id);
    return new Lookup(byId);
  }
}

export const NO_CONVERSATIONS: ConversationLookup = new Lookup(new Map());
