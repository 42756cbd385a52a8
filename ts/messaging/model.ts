import cloneDeep from 'lodash/cloneDeep.js';
import { privateSet, privateSetKey } from './model_friends';

/** The base class of conversations and messages. Changes stay in memory until they are committed. */
export class Model<Attributes extends { id: string }> {
  /** Uses the given record without copying it, so the caller must not change it later. */
  constructor(private readonly record: Attributes) {}

  get id(): string {
    return this.record.id;
  }

  /** The record itself, not a copy. Only for reading. */
  get attributes(): Readonly<Attributes> {
    return this.record;
  }

  get<Key extends keyof Attributes>(key: Key): Attributes[Key] {
    return this.record[key];
  }

  /** Sets the id, unless the model already has one. */
  setId(newId: string): void {
    this.record.id ||= newId;
  }

  /** Returns a copy of the record for the database code, which changes the records that it gets. */
  cloneAttributes(): Attributes {
    return cloneDeep(this.record);
  }

  [privateSet](changes: Partial<Attributes>): this {
    Object.assign(this.record, changes);
    return this;
  }

  [privateSetKey]<Key extends keyof Attributes>(key: Key, value: Attributes[Key]): this {
    return this[privateSet]({ [key]: value } as unknown as Partial<Attributes>);
  }
}
