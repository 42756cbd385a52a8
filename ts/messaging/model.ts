import cloneDeep from 'lodash/cloneDeep.js';
import { privateSet, privateSetKey } from './model_friends';

/** A stored thing as the page knows it. Its changes stay in memory until it is committed. */
export class Model<Attributes extends { id: string }> {
  /** The given record becomes the model's own: it is not copied. */
  constructor(private readonly record: Attributes) {}

  get id(): string {
    return this.record.id;
  }

  /** The live record, for reading. */
  get attributes(): Readonly<Attributes> {
    return this.record;
  }

  get<Key extends keyof Attributes>(key: Key): Attributes[Key] {
    return this.record[key];
  }

  /** Only a model without an id gets one. */
  setId(newId: string): void {
    this.record.id ||= newId;
  }

  /** What may be handed to the database, which changes the records it gets. */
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
