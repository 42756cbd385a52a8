/** The messages that wait to be sent, oldest first. They are persisted and so survive a restart. */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { log } from '../../../util/logger';
import { safeParseWithSchema, z } from '../../../util/schema_validation';
import { fromHexToArray, toHex } from '../../../util/string';
import type { RawMessage } from '../content/raw_message';

const storedMessage = z.object({
  dbMessageIdentifier: z.string().min(1),
  device: z.string().min(1),
  ttl: z.number(),
  namespace: z.number(),
  networkTimestampCreated: z.number().positive(),
  plainTextBufferHex: z.string().regex(/^([0-9a-f]{2})+$/i),
  isForUsToo: z.boolean().optional(),
});

/** The id alone is not unique: the same message may be pending for several receivers. */
type Key = Pick<RawMessage, 'device' | 'dbMessageIdentifier'>;

export class PendingMessageCache {
  private messages: RawMessage[] | undefined;
  private lastSave: Promise<void> = Promise.resolve();
  private nextSave: Promise<void> | undefined;

  getAllPending(): RawMessage[] {
    this.messages ??= readPendingMessages();
    return this.messages;
  }

  getForDevice(device: string): RawMessage[] {
    return this.getAllPending().filter(message => message.device === device);
  }

  getDevices(): string[] {
    return [...new Set(this.getAllPending().map(({ device }) => device))];
  }

  private has(message: Key): boolean {
    return this.getAllPending().some(other => isSame(other, message));
  }

  /** Resolves when the message is persisted. Ignores a message that is already pending. */
  async add(message: RawMessage): Promise<void> {
    if (this.has(message)) return;
    this.messages = [...this.getAllPending(), message];
    try {
      await this.save();
    } catch (error) {
      // The caller reports the message as not sent, so remove it. Otherwise it would be sent together with
      // the next one.
      await this.remove(message).catch(() => {});
      throw error;
    }
  }

  async remove(message: Key): Promise<void> {
    const pending = this.getAllPending();
    const others = pending.filter(other => !isSame(other, message));
    if (others.length === pending.length) return;
    this.messages = others;
    await this.save();
  }

  /** Combines all changes that are made during a write into the next write. */
  private save(): Promise<void> {
    const write = () => {
      this.nextSave = undefined;
      this.lastSave = Storage.put(SettingsKey.pendingMessages, toText(this.getAllPending()));
      return this.lastSave;
    };
    this.nextSave ??= this.lastSave.then(write, write);
    return this.nextSave;
  }
}

export const pendingMessages = new PendingMessageCache();

/**
 * Returns the ids of messages that the queue still has to send. The clean-up at start leaves them alone, but
 * deletes other unsent messages or marks them as failed.
 */
export function readPendingIds(): Set<string> {
  return new Set(readPendingMessages().map(({ dbMessageIdentifier }) => dbMessageIdentifier));
}

function readPendingMessages(): RawMessage[] {
  return parse(Storage.get(SettingsKey.pendingMessages)).flatMap(item => {
    const { data, error } = safeParseWithSchema(storedMessage, item);
    if (!data) {
      log.warn('failed to decode from message cache:', error?.message);
      return [];
    }
    const { plainTextBufferHex, ...message } = data;
    return [{ ...message, plainTextBuffer: fromHexToArray(plainTextBufferHex) }];
  });
}

function parse(text: unknown): unknown[] {
  if (!text) return [];
  try {
    const items = JSON.parse(String(text));
    if (!Array.isArray(items)) throw new Error('not a list');
    return items;
  } catch (error) {
    log.warn('getFromStorage failed with', (error as Error).message);
    return [];
  }
}

function toText(messages: RawMessage[]): string {
  return JSON.stringify(
    messages.map(({ plainTextBuffer, clock: _, ...message }) => ({
      ...message,
      plainTextBufferHex: toHex(plainTextBuffer),
    })),
  );
}

function isSame(one: Key, other: Key): boolean {
  return one.device === other.device && one.dbMessageIdentifier === other.dbMessageIdentifier;
}
