/**
 * The model of a stored message. After waiting for something, load the message again: each query builds new
 * models, and older ones lack later changes.
 */
import cloneDeep from 'lodash/cloneDeep.js';
import isEqual from 'lodash/isEqual.js';
import pick from 'lodash/pick.js';
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import type { AttachmentType } from '../../shared/attachment_records';
import type {
  DisappearingMessageType,
  LinkPreviewEntry,
  MessageAttributes,
  MessageModelProps,
  MessageQuote,
  PropsForMessage,
  ReactionList,
} from '../../shared/message_records';
import { log } from '../../util/logger';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { Model } from '../model';
import { privateSet } from '../model_friends';
import { fillMessageAttributesWithDefaults, type NewMessageAttributes } from './attributes';
import { getMessageModelProps } from './render_props/message_model_props';
import { getPropsForMessage } from './render_props/message_props';
import { queueRenderUpdate } from './render_updates';
import { getNotificationText } from './texts/notification_text';

type Field = keyof MessageAttributes;

/** Setters only change the model. Call `commit` to save the changes. */
export class MessageModel extends Model<MessageAttributes> {
  /**
   * The fields that were set since the last save. If you change a list or an object in place, set its field
   * again.
   */
  private readonly changedFields = new Set<Field>();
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

  /** Sets the given fields. Removes those whose new value is undefined. */
  set(changes: Partial<MessageAttributes>): this {
    for (const field of Object.keys(changes)) this.changedFields.add(field as Field);
    return this[privateSet](changes);
  }

  setKey<Key extends Field>(key: Key, value: MessageAttributes[Key]): this {
    return this.set({ [key]: value });
  }

  merge(other: MessageModel | Partial<MessageAttributes>): void {
    this.set({ unread: 0, ...(other instanceof MessageModel ? other.attributes : other) });
  }

  setCommunityInvitation({ url, name }: { url?: string | null; name?: string | null }): void {
    if (url && name) this.setIfOther('groupInvitation', { url, name });
  }

  setAttachments(attachments: AttachmentType[] | undefined): void {
    this.setIfOther('attachments', attachments);
  }

  setPreview(preview: LinkPreviewEntry[] | undefined): void {
    this.setIfOther('preview', preview);
  }

  setReacts(reacts: ReactionList | undefined): void {
    this.setIfOther('reacts', reacts);
  }

  setQuote(quote: MessageQuote | undefined): void {
    if (!isEqual(quote, this.getQuotedMessage())) this.setKey('quote', quote);
  }

  setMessageExpirationStartTimestamp(startedAt: number | undefined): void {
    this.setIfOther('expirationStartTimestamp', startedAt);
  }

  setExpiresAt(expiresAt: number | undefined): void {
    this.setIfOther('expires_at', expiresAt);
  }

  /** Removes the image of the first link preview, for example if it can't be downloaded any more. */
  deleteAttributes(name: 'preview_image'): void {
    const [first, ...others] = this.get('preview') ?? [];
    if (name !== 'preview_image' || !first?.image) return;
    const { image, ...withoutImage } = first;
    this.setKey('preview', [withoutImage, ...others]);
  }

  getConversationId(): string {
    return this.get('conversationId');
  }

  /**
   * Returns the author. For our own messages that is always our account id, even if a community knows us by
   * another one.
   */
  getSource(): string | undefined {
    return this.isIncoming() ? this.get('source') : UserUtils.getOurPubKeyStrFromCache();
  }

  getMessageHash(): string | undefined {
    return this.get('messageHash');
  }

  getSentAt(): number | undefined {
    return this.get('sent_at');
  }

  getAttachments(): AttachmentType[] | undefined {
    return this.get('attachments');
  }

  getPreview(): LinkPreviewEntry[] | undefined {
    return this.get('preview');
  }

  getReacts(): ReactionList | undefined {
    return this.get('reacts');
  }

  getReactsIndex(): number | undefined {
    return this.get('reactsIndex');
  }

  getQuotedMessage(): MessageQuote | undefined {
    const { timestamp, author } = this.get('quote') ?? {};
    return typeof timestamp === 'number' &&
      Number.isFinite(timestamp) &&
      author &&
      typeof author === 'string'
      ? { timestamp, author }
      : undefined;
  }

  getCommunityInvitation(): { url: string; name: string } | undefined {
    const invitation = this.get('groupInvitation');
    return invitation?.url && invitation.name ? invitation : undefined;
  }

  getInteractionNotification() {
    return this.get('interactionNotification');
  }

  getExpirationTimerUpdate() {
    return this.get('expirationTimerUpdate');
  }

  getExpirationType(): DisappearingMessageType | undefined {
    return this.get('expirationType');
  }

  getExpireTimerSeconds(): number {
    return this.get('expireTimer') ?? 0;
  }

  getExpirationStartTimestamp(): number | undefined {
    return this.get('expirationStartTimestamp');
  }

  getExpiresAt(): number | undefined {
    return this.get('expires_at');
  }

  /**
   * Returns the date that was signed with the message, or undefined if the message was certainly never sent.
   */
  getSignedAt(): number | undefined {
    return this.get('signedAt') ?? this.get('postSignedAt');
  }

  /** Returns true if our message may have reached the network, even if no node has confirmed it. */
  mayHaveLeft(): boolean {
    return Boolean(this.getSignedAt());
  }

  isIncoming(): boolean {
    return this.get('type') === 'incoming' || this.get('direction') === 'incoming';
  }

  isOutgoing(): boolean {
    return this.get('type') === 'outgoing';
  }

  isUnread(): boolean {
    return Boolean(this.get('unread'));
  }

  hasErrors(): boolean {
    return Boolean(this.get('errors'));
  }

  /** Returns true for a message of ours that was neither sent nor has failed. It may wait for the network. */
  isBeingSent(): boolean {
    return !this.isIncoming() && !this.get('sent') && !this.hasErrors();
  }

  hasAttachments(): boolean {
    return Boolean(this.get('hasAttachments'));
  }

  isUnsupportedMessage(): boolean {
    return Boolean(this.get('unsupportedMessage'));
  }

  isMarkedAsDeleted(): boolean {
    return Boolean(this.get('isDeleted'));
  }

  isCommunityInvitation(): boolean {
    return this.getCommunityInvitation() !== undefined;
  }

  isMessageRequestResponse(): boolean {
    return Boolean(this.get('messageRequestResponse'));
  }

  isDataExtractionNotification(): boolean {
    return hasMembers(this.get('dataExtractionNotification'));
  }

  isCallNotification(): boolean {
    return Boolean(this.get('callNotificationType'));
  }

  isInteractionNotification(): boolean {
    return Boolean(this.get('interactionNotification'));
  }

  isExpirationTimerUpdate(): boolean {
    return hasMembers(this.get('expirationTimerUpdate'));
  }

  isGroupUpdate(): boolean {
    return hasMembers(this.get('group_update'));
  }

  /** Returns true for notices, as opposed to messages that people write. */
  isControlMessage(): boolean {
    return (
      this.isExpirationTimerUpdate() ||
      this.isDataExtractionNotification() ||
      this.isMessageRequestResponse() ||
      this.isGroupUpdate() ||
      this.isCallNotification() ||
      this.isInteractionNotification()
    );
  }

  /** Returns true if the timer of the message is running. */
  isExpiring(): boolean {
    return Boolean(this.get('expireTimer') && this.get('expirationStartTimestamp'));
  }

  /**
   * Saves the fields that were set since the last commit, and loads those that were changed elsewhere.
   * Resolves to undefined if the message has been deleted.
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

  /** Returns true if the files of the message may be downloaded without asking the user. */
  isTrustedForAttachmentDownload(): boolean {
    try {
      if (this.getConversation()?.isGroup()) return true;
      const sender = this.getSource();
      if (!sender) return false;
      if (UserUtils.isUsFromCache(sender)) return true;
      return ConvoHub.use().get(sender)?.getIsTrustedForAttachmentDownload() ?? false;
    } catch (error) {
      log.warn('isTrustedForAttachmentDownload: error; ', (error as Error).message);
      return false;
    }
  }

  isExpired(): boolean {
    return this.isExpiring() && this.getEndOfCountdown() < readExpiryClock();
  }

  /** Sets when the message expires, if its timer is running and the expiry is not set yet. */
  async setToExpire(): Promise<void> {
    if (!this.isExpiring() || this.getExpiresAt()) return;
    const expiresAt = this.getEndOfCountdown();
    this.setExpiresAt(expiresAt);
    log.debug('Set message expiration', { expiresAt, sentAt: this.get('sent_at') });
    // A new message is saved later, by its first commit.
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

  /** Returns the fields that were set since the last save, and functions to finish or undo saving them. */
  beginSave() {
    const fields = [...this.changedFields];
    this.changedFields.clear();
    const save = ++this.saves;
    return {
      changes: cloneDeep({ ...pick(this.attributes, fields), id: this.id }),
      finish: (stored: MessageAttributes) => {
        // Ignore the result if another save has begun since, because that one has newer values.
        if (save === this.saves) this.takeOver(stored);
      },
      undo: () => {
        for (const field of fields) this.changedFields.add(field);
      },
    };
  }

  /** Returns the whole record for the first save. After that, `commit` only saves what has changed since. */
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

  private setIfOther<Key extends Field>(key: Key, value: MessageAttributes[Key]): void {
    if (!isEqual(this.get(key), value)) this.setKey(key, value);
  }

  private getEndOfCountdown(): number {
    return (this.get('expirationStartTimestamp') ?? 0) + this.getExpireTimerSeconds() * 1000;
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

function hasMembers(record: object | undefined): boolean {
  return record !== undefined && record !== null && Object.keys(record).length > 0;
}
