/** Collects unseen messages and calls, and shows a single system notification for all of them. */
import { isAudioNotificationSupported } from '../../shared/platform_support';
import { getStatus, type NotificationSetting } from './notification_status';
import {
  getNotificationDetails,
  type NotificationDetails,
  type NotificationEntry,
  pickMainEntry,
} from './notification_texts';

interface NotificationDesk {
  isWindowFocused(): boolean;
  readSettings(): { content: NotificationSetting; hasSound: boolean };
  /** A click opens the conversation with this id. */
  show(details: NotificationDetails, conversationId: string): { close(): void };
  playSound(): void;
  /** Returns true if the message was read or deleted, the reaction taken back, or the chat muted. */
  isOutdated(entry: NotificationEntry): Promise<boolean>;
  /** Runs the task once, some time later. */
  postpone(task: () => Promise<void>): void;
}

export class NotificationQueue {
  /** By conversation id, in the order in which they arrived. */
  private readonly entries = new Map<string, NotificationEntry>();
  private isEnabled = false;
  private isClosed = false;
  private isUpdatePending = false;
  private readonly announced = new WeakSet<NotificationEntry>();
  private shown: { text: string; close(): void } | undefined;

  constructor(private readonly desk: NotificationDesk) {}

  addNotification(entry: NotificationEntry): void {
    const { conversationId, messageId, reaction } = entry;
    const key = [conversationId, messageId, reaction?.emoji].join();
    if (this.isClosed || this.entries.has(key)) return;
    this.entries.set(key, entry);
    this.updateSoon();
  }

  /** Shows an example notification for the settings screen, even if the window has the focus. */
  addPreviewNotification(entry: NotificationEntry): void {
    this.entries.set(entry.conversationId, entry);
    this.update(true);
    // Otherwise the next notification would count the example as a message.
    this.entries.delete(entry.conversationId);
  }

  /** Starts showing notifications, including those that were added before. */
  enable(): void {
    if (this.isEnabled) return;
    this.isEnabled = true;
    this.updateSoon();
  }

  /** Holds back notifications of messages until `enable` is called. Calls are still shown. */
  disable(): void {
    this.isEnabled = false;
  }

  clear(): void {
    this.entries.clear();
    this.updateSoon();
  }

  /** Checks all notifications again, for example because a reaction was taken back. */
  dropOutdatedSoon(): void {
    if (this.entries.size > 0) this.updateSoon();
  }

  /** Clears all notifications immediately, and shows no more. For a page that is closing. */
  close(): void {
    this.isClosed = true;
    this.entries.clear();
    this.update();
  }

  /** Clears the notifications of a conversation, except for a ringing call. */
  clearByConversationID(conversationId: string): void {
    this.keepOnly(entry => entry.isCall || entry.conversationId !== conversationId);
  }

  /**
   * Clears the notifications of read messages. Reactions can't be marked as read, so clears those from before
   * `readUntil`.
   */
  clearRead(conversationId: string, messageIds: string[], readUntil: number): void {
    const read = new Set(messageIds);
    this.keepOnly(entry => {
      if (entry.conversationId !== conversationId || entry.isCall) return true;
      return entry.reaction ? entry.reaction.sentAt > readUntil : !read.has(entry.messageId ?? '');
    });
  }

  clearByMessageId(messageId: string): void {
    if (messageId) this.clearByMessageIds([messageId]);
  }

  clearByMessageIds(messageIds: string[]): void {
    if (this.entries.size === 0) return;
    const cleared = new Set(messageIds);
    this.keepOnly(({ messageId }) => !messageId || !cleared.has(messageId));
  }

  private keepOnly(isKept: (entry: NotificationEntry) => boolean): void {
    const { size } = this.entries;
    for (const [key, entry] of this.entries) if (!isKept(entry)) this.entries.delete(key);
    if (this.entries.size === size) return;
    this.updateSoon();
  }

  /** Updates the shown notification after a short delay, so that many messages at once cause only one. */
  private updateSoon(): void {
    if (this.isUpdatePending) return;
    this.isUpdatePending = true;
    this.desk.postpone(async () => {
      this.isUpdatePending = false;
      await this.dropOutdated();
      this.update();
    });
  }

  /**
   * Removes outdated entries, but stops after two valid ones: the text only depends on the newest entry and
   * on whether there are more.
   */
  private async dropOutdated(): Promise<void> {
    let found = 0;
    for (const [key, entry] of [...this.entries].reverse()) {
      if (found === 2) return;
      if (await this.desk.isOutdated(entry)) this.entries.delete(key);
      else found += 1;
    }
  }

  private update(isPreview = false): void {
    const { content, hasSound } = this.desk.readSettings();
    const isRinging = [...this.entries.values()].some(({ isCall }) => isCall);
    const status = getStatus({
      isAppFocused: !isPreview && this.desk.isWindowFocused(),
      isAudioNotificationEnabled: hasSound,
      isAudioNotificationSupported: isAudioNotificationSupported(),
      // Show calls even before `enable` was called, since they ring only for a short time.
      isEnabled: this.isEnabled || isRinging,
      numNotifications: this.entries.size,
      userSetting: content,
    });
    if (status.shouldClearNotifications) this.entries.clear();
    const entries = [...this.entries.values()];
    const details = status.shouldShowNotifications && getNotificationDetails(entries, content);
    const last = pickMainEntry(entries);
    const isNew = last !== undefined && !this.announced.has(last);
    const text = details && last && JSON.stringify([details, last.conversationId]);
    if (text && text === this.shown?.text && !isNew) return;
    this.shown?.close();
    this.shown = undefined;
    if (!text) return;
    // Play no sound if an older notification is only shown again, for example because the newest message was
    // read.
    if (status.shouldPlayNotificationSound && isNew) this.desk.playSound();
    for (const entry of last.isCall ? [last] : entries) this.announced.add(entry);
    this.shown = { text, close: this.desk.show(details, last.conversationId).close };
  }
}
