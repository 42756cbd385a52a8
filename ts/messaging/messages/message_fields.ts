/** Getters and setters for the fields of a message. Setters only change the model, not the database. */
import isEqual from 'lodash/isEqual.js';
import { UserUtils } from '../../identity/user';
import type { AttachmentType } from '../../shared/attachment_records';
import type {
  DisappearingMessageType,
  LinkPreviewEntry,
  MessageAttributes,
  MessageQuote,
  ReactionList,
} from '../../shared/message_records';
import { Model } from '../model';
import { privateSet } from '../model_friends';

type Field = keyof MessageAttributes;

/**
 * Remembers the name of each field that is set, so that a subclass can save just those. `set`,
 * `setKey` and `merge` mark a field even if its value stays the same, while the other setters
 * first compare and leave an equal value unmarked. Nothing in this class empties `changedFields`.
 */
export abstract class MessageFields extends Model<MessageAttributes> {
  /**
   * The fields that were set since the last save. After changing the inside of a list or an object, set the
   * field again.
   */
  protected readonly changedFields = new Set<Field>();

  /** Removes fields whose new value is undefined. */
  set(changes: Partial<MessageAttributes>): this {
    // Keys whose value is undefined are listed too, so `set({ body: undefined })` marks `body` and
    // the removal isn't lost.
    for (const field of Object.keys(changes)) this.changedFields.add(field as Field);
    return this[privateSet](changes);
  }

  setKey<Key extends Field>(key: Key, value: MessageAttributes[Key]): this {
    return this.set({ [key]: value });
  }

  merge(other: MessageFields | Partial<MessageAttributes>): void {
    // The 0 comes first, so it only applies if the other side has no `unread`: merging `{ body:
    // 'a' }` marks the message as read, merging `{ unread: 1 }` does not. Merging a whole model
    // marks all the fields it has.
    this.set({ unread: 0, ...(other instanceof MessageFields ? other.attributes : other) });
  }

  setSource(id: string): void {
    // `getSource` depends on the direction, so set that first. For a message that isn't incoming,
    // this compares with our own account id and not with the stored `source`.
    if (id !== this.getSource()) this.setKey('source', id);
  }

  setConversationId(id: string): void {
    this.setIfOther('conversationId', id);
  }

  setCommunityInvitation({ url, name }: { url?: string | null; name?: string | null }): void {
    // Needs both values. If one is missing, an earlier invitation stays, so this can't be used to
    // remove it.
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

  setReactIndex(index: number): void {
    this.setIfOther('reactsIndex', index);
  }

  setQuote(quote: MessageQuote | undefined): void {
    // Compares with the checked form, which has just `timestamp` and `author`. A quote with
    // further members therefore counts as different.
    if (!isEqual(quote, this.getQuotedMessage())) this.setKey('quote', quote);
  }

  setSentAt(sentAt: number): void {
    this.setIfOther('sent_at', sentAt);
  }

  /**
   * Takes seconds, whereas the start and the expiry of a message are in milliseconds. With 0,
   * `isExpiring` returns false.
   */
  setExpireTimer(seconds: number): void {
    this.setIfOther('expireTimer', seconds);
  }

  setExpirationType(type: DisappearingMessageType | undefined): void {
    this.setIfOther('expirationType', type);
  }

  setMessageExpirationStartTimestamp(startedAt: number | undefined): void {
    this.setIfOther('expirationStartTimestamp', startedAt);
  }

  /**
   * Changes just this field. It neither starts the timer nor checks the value against it.
   */
  setExpiresAt(expiresAt: number | undefined): void {
    this.setIfOther('expires_at', expiresAt);
  }

  /** Removes the image of the first link preview, for example if it can't be downloaded any more. */
  deleteAttributes(name: 'preview_image'): void {
    // A missing or empty list leaves `first` undefined, and the next line then returns without
    // marking anything.
    const [first, ...others] = this.get('preview') ?? [];
    if (name !== 'preview_image' || !first?.image) return;
    // Builds a copy instead of deleting the image in place, so that `setKey` gets a new list and
    // marks the field for saving.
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
    // Whatever isn't incoming counts as ours, including a record that has neither `type` nor
    // `direction`.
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
    // Checks at run time what the stored record may lack. A timestamp of 0 passes, but NaN,
    // infinity and a number stored as text don't.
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
    // A missing timer and a timer of 0 look the same to callers.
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
    // `postSignedAt` is used only if `signedAt` is null or undefined.
    return this.get('signedAt') ?? this.get('postSignedAt');
  }

  isIncoming(): boolean {
    // One of the two fields is enough. This isn't the opposite of `isOutgoing`, which looks at
    // `type` alone: with another type and no direction, both return false.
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

  hasAttachments(): boolean {
    // Reads a field of its own, not the list. `setAttachments` doesn't set it.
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
    // An empty object counts as no notice, unlike in `isInteractionNotification`, where any object
    // counts.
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
    // Community invitations and unsupported messages aren't in this list, so on their own they
    // don't count as notices.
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
    // Needs both fields: a timer of 60 seconds without a start is still waiting, for example until
    // the message is read.
    return Boolean(this.get('expireTimer') && this.get('expirationStartTimestamp'));
  }

  private setIfOther<Key extends Field>(key: Key, value: MessageAttributes[Key]): void {
    // Compares by content, so an equal copy of a list isn't marked and causes no needless save.
    if (!isEqual(this.get(key), value)) this.setKey(key, value);
  }
}

function hasMembers(record: object | undefined): boolean {
  // The type leaves out null, but the check is needed if a record holds it, because
  // `Object.keys(null)` throws.
  return record !== undefined && record !== null && Object.keys(record).length > 0;
}
