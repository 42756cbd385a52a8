import { PellamService } from '../../../../protos';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { log } from '../../../util/logger';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { ConvoHub } from '../../conversations/registry';
import { notifyTypingNoCommit } from '../../conversations/typing';
import type { BaseDecodedEnvelope } from '../envelopes';
import { ReadReceipts } from '../read_receipts';
import { runAfterReceiving } from '../receiving_work';

/**
 * Handles a read receipt: marks the listed messages as read. If the user has switched read receipts off,
 * ignores those of others, too.
 */
export function handleReceiptMessage(
  { source }: BaseDecodedEnvelope,
  { type, timestamp: timestamps }: PellamService.ReceiptMessage,
): void {
  if (type !== PellamService.ReceiptMessage.Type.READ) return;
  log.info('read receipt');
  if (!Storage.getBoolOr(SettingsKey.settingsReadReceipt, false)) return;
  // Wait for messages that are still being stored: one of them may be the message that was read.
  runAfterReceiving(() =>
    ReadReceipts.onReadReceipt({ source, timestamps: timestamps.map(longOrNumberToNumber) }),
  );
}

export async function handleTypingMessage(
  { source, sentAtMs }: BaseDecodedEnvelope,
  { action, timestamp }: PellamService.TypingMessage,
): Promise<void> {
  if (!Storage.getBoolOr(SettingsKey.settingsTypingIndicator, false)) return;
  const typedAt = longOrNumberToNumber(timestamp ?? 0);
  if (sentAtMs && typedAt && sentAtMs !== typedAt) {
    log.warn(
      `Typing message envelope timestamp (${sentAtMs}) did not match typing timestamp (${typedAt})`,
    );
    return;
  }
  const convo = ConvoHub.use().get(source);
  if (!convo) return;
  const isTyping = action === PellamService.TypingMessage.Action.STARTED;
  notifyTypingNoCommit(convo, { isTyping, sender: source });
  await convo.commit();
}
