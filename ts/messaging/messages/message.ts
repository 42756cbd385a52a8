/**
 * The model of a stored message. Each query builds new models, so several may exist for the same message.
 * Load the message again after waiting for something.
 */
import cloneDeep from 'lodash/cloneDeep.js';
import pick from 'lodash/pick.js';
import { Data } from '../../data/data';
import type {
  MessageAttributes,
  MessageModelProps,
  PropsForMessage,
} from '../../shared/message_records';
import { log } from '../../util/logger';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { privateSet } from '../model_friends';
import { fillMessageAttributesWithDefaults, type NewMessageAttributes } from './attributes';
import { MessageFields } from './message_fields';
import { getMessageModelProps } from './render_props/message_model_props';
import { getPropsForMessage } from './render_props/message_props';
import { queueRenderUpdate } from './render_updates';
import { getNotificationText } from './texts/notification_text';
import { isTrustedForAttachmentDownload } from './trust';

export class MessageModel extends MessageFields {
  private saves = 0;

  /** Set `isStored` for records from the database. */
  constructor(
    attributes: NewMessageAttributes,
    private isStored = false,
  ) {
    super(fillMessageAttributesWithDefaults(attributes));
    if (!this.id) throw new Error('A message always needs to have an id.');
    if (!this.get('conversationId')) {
      throw new Error('A message always needs to have an conversationId.');
    }
    if (attributes.skipTimerInit) return;
    this.setToExpire().catch(error => log.warn('setToExpire failed:', error));
  }

  /**
   * The first commit stores the whole record. Later ones write only the fields that were set since, and load
   * those that were changed elsewhere. Resolves to undefined if the message has been deleted.
   */
  async commit(triggerUIUpdate = true): Promise<string | undefined> {
    if (!this.id) throw new Error('A message always needs an id');
    if (this.isStored) return (await commitStoredMessages([this], triggerUIUpdate))[0]?.id;
    await commitNewMessages([this], triggerUIUpdate);
    return this.id;
  }

  dispatchMessageUpdate(): void {
    queueRenderUpdate(this.getMessageModelProps());
  }

  getConversation(): ConversationModel | undefined {
    return ConvoHub.use().getUnsafe(this.get('conversationId'));
  }

  getMessageModelProps(): MessageModelProps {
    return getMessageModelProps(this);
  }

  getPropsForMessage(): PropsForMessage {
    return getPropsForMessage(this);
  }

  /** Returns the text for the list of conversations and for notifications. */
  getNotificationText(): string {
    return getNotificationText(this);
  }

  isTrustedForAttachmentDownload(): boolean {
    return isTrustedForAttachmentDownload(this);
  }

  isExpired(): boolean {
    return this.isExpiring() && this.getEndOfCountdown() < readExpiryClock();
  }

  /** Sets when the message expires, if its timer is running and this is not set yet. */
  async setToExpire(): Promise<void> {
    if (!this.isExpiring() || this.getExpiresAt()) return;
    const expiresAt = this.getEndOfCountdown();
    this.setExpiresAt(expiresAt);
    log.debug('Set message expiration', { expiresAt, sentAt: this.get('sent_at') });
    // a new message saves this with its first commit
    if (this.isStored) await this.commit();
  }

  async saveErrors(error: Error): Promise<void> {
    if (!(error instanceof Error)) {
      throw new Error('saveErrors expects a single error to be provided');
    }
    const errors = `${error.name} - "${error.message || 'unknown error message'}"`;
    log.error(`${this.idForLogging()} could not be sent:`, errors);
    this.set({ errors });
    await this.commit();
  }

  updateMessageHash(messageHash: string | undefined): void {
    if (!messageHash) {
      log.error('Message hash not provided to update message hash');
      return;
    }
    if (messageHash === this.get('messageHash')) return;
    log.info(`updated message hash of ${this.id} to ${messageHash}`);
    this.set({ messageHash });
  }

  idForLogging(): string {
    const conversation = this.getConversation()?.idForLogging();
    return `msg(${this.id}, ${conversation}, ${this.get('sent_at')})`;
  }

  private getEndOfCountdown(): number {
    return (this.get('expirationStartTimestamp') ?? 0) + this.getExpireTimerSeconds() * 1000;
  }

  /** Returns the fields that were set since the last save, and functions to finish or undo saving them. */
  beginSave() {
    const fields = [...this.changedFields];
    this.changedFields.clear();
    const save = ++this.saves;
    return {
      changes: cloneDeep({ ...pick(this.attributes, fields), id: this.id }),
      finish: (stored: MessageAttributes) => {
        // a later save has newer values
        if (save === this.saves) this.takeOver(stored);
      },
      undo: () => {
        for (const field of fields) this.changedFields.add(field);
      },
    };
  }

  /** Returns the whole record. Later commits write only what is set from now on. */
  beginFirstSave() {
    this.isStored = true;
    this.changedFields.clear();
    return {
      record: this.cloneAttributes(),
      undo: () => {
        this.isStored = false;
      },
    };
  }

  private takeOver(stored: MessageAttributes): void {
    const own = pick(this.attributes, [...this.changedFields]);
    const nothing = Object.keys(this.attributes).map(field => [field, undefined]);
    this[privateSet]({ ...Object.fromEntries(nothing), ...stored, ...own });
  }
}

/** Saves changes of several messages in one transaction. Returns the messages that still exist. */
export async function commitStoredMessages(
  messages: MessageModel[],
  triggerUIUpdate = true,
): Promise<MessageModel[]> {
  const saves = messages.map(message => message.beginSave());
  let records: Map<string, MessageAttributes>;
  try {
    const stored = await Data.updateMessages(saves.map(({ changes }) => changes));
    records = new Map(stored.map(record => [record.id, record]));
  } catch (error) {
    for (const { undo } of saves) undo();
    throw error;
  }
  const kept = messages.filter((message, index) => {
    const record = records.get(message.id);
    if (record) saves[index].finish(record);
    return record !== undefined;
  });
  if (triggerUIUpdate) for (const message of kept) message.dispatchMessageUpdate();
  return kept;
}

/** Stores several new messages in one transaction. */
export async function commitNewMessages(
  messages: MessageModel[],
  triggerUIUpdate = true,
): Promise<void> {
  const saves = messages.map(message => message.beginFirstSave());
  try {
    await Data.saveMessages(saves.map(({ record }) => record));
  } catch (error) {
    for (const { undo } of saves) undo();
    throw error;
  }
  if (triggerUIUpdate) for (const message of messages) message.dispatchMessageUpdate();
}
