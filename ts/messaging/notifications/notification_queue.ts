/** Collects what the user has not seen, and shows one system notification for all of it. */
import { isAudioNotificationSupported } from '../../shared/platform_support';
import { getStatus, type NotificationSetting } from './notification_status';
import {
  getNotificationDetails,
  type NotificationDetails,
  type NotificationEntry,
  pickMainEntry,
} from './notification_texts';

export interface NotificationDesk {
  isWindowFocused(): boolean;
  readSettings(): { content: NotificationSetting; hasSound: boolean };
  /** `conversationId` is what a click opens */
  show(details: NotificationDetails, conversationId: string): { close(): void };
  playSound(): void;
  /** runs the task once, some time later */
  postpone(task: () => void): void;
}

export class NotificationQueue {
  private entries: NotificationEntry[] = [];
  private isEnabled = false;
  private isUpdatePending = false;
  /** since the last notification was shown */
  private hasNewEntries = false;
  private shown: { close(): void } | undefined;

  constructor(private readonly desk: NotificationDesk) {}

  addNotification(entry: NotificationEntry): void {
    const isKnown = this.entries.some(
      ({ conversationId, messageId }) =>
        conversationId === entry.conversationId && messageId === entry.messageId,
    );
    if (isKnown) return;
    this.entries.push(entry);
    this.hasNewEntries = true;
    this.updateSoon();
  }

  /** For the settings, where the window has the focus of course. */
  addPreviewNotification(entry: NotificationEntry): void {
    this.entries.push(entry);
    this.hasNewEntries = true;
    this.update(true);
  }

  /** What came meanwhile is shown then. */
  enable(): void {
    if (this.isEnabled) return;
    this.isEnabled = true;
    this.updateSoon();
  }

  disable(): void {
    this.isEnabled = false;
  }

  clear(): void {
    this.entries = [];
    this.updateSoon();
  }

  /** For a page that has no time left. */
  fastClear(): void {
    this.entries = [];
    this.update();
  }

  clearByConversationID(conversationId: string): void {
    this.keepOnly(entry => entry.conversationId !== conversationId);
  }

  clearByMessageId(messageId: string): void {
    if (messageId) this.clearByMessageIds([messageId]);
  }

  clearByMessageIds(messageIds: string[]): void {
    if (this.entries.length === 0) return;
    const cleared = new Set(messageIds);
    this.keepOnly(({ messageId }) => !messageId || !cleared.has(messageId));
  }

  private keepOnly(isKept: (entry: NotificationEntry) => boolean): void {
    const kept = this.entries.filter(isKept);
    if (kept.length === this.entries.length) return;
    this.entries = kept;
    this.updateSoon();
  }

  /** A burst of messages makes one notification. */
  private updateSoon(): void {
    if (this.isUpdatePending) return;
    this.isUpdatePending = true;
    this.desk.postpone(() => {
      this.isUpdatePending = false;
      this.update();
    });
  }

  private update(isPreview = false): void {
    this.shown?.close();
    this.shown = undefined;
    const { content, hasSound } = this.desk.readSettings();
    const status = getStatus({
      isAppFocused: !isPreview && this.desk.isWindowFocused(),
      isAudioNotificationEnabled: hasSound,
      isAudioNotificationSupported: isAudioNotificationSupported(),
      isEnabled: this.isEnabled,
      numNotifications: this.entries.length,
      userSetting: content,
    });
    if (status.shouldClearNotifications) this.entries = [];
    const details = status.shouldShowNotifications && getNotificationDetails(this.entries, content);
    const last = pickMainEntry(this.entries);
    if (!details || !last) return;
    // what is left after a deletion has sounded before
    if (status.shouldPlayNotificationSound && this.hasNewEntries) this.desk.playSound();
    this.hasNewEntries = false;
    this.shown = this.desk.show(details, last.conversationId);
  }
}
