/** Cleans the database at each start. Also removes the hashes of expired messages every hour. */
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { deleteUnsentDisappearing } from '../../messaging/disappearing/delete_unsent';
import { readExpiryClock } from '../../messaging/disappearing/expiry_clock';
import { readPendingIds } from '../../messaging/sending/queue/pending_message_cache';
import { findInterruptedMessages } from '../../messaging/sending/resume_sending';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { attempt } from './attempt';

const VERSION_ITEM = 'version';
const LAUNCHES_ITEM = 'launch-count';
const FIRST_SETTINGS = [
  [SettingsKey.settingsMenuBar, true],
  [SettingsKey.settingsLinkPreview, false],
] as const;

export async function noteLaunch(): Promise<void> {
  const [current, last] = [window.getVersion(), Storage.get(VERSION_ITEM)];
  if (current !== last) {
    log.info(`[updater] New version detected: ${current}; previous: ${last}`);
    await Storage.put(VERSION_ITEM, current);
  }
  await Storage.increment(LAUNCHES_ITEM);
  for (const [item, value] of FIRST_SETTINGS) {
    if (Storage.get(item) === undefined) await Storage.put(item, value);
  }
}

/**
 * Marks old messages as failed if their sending was interrupted. Deletes disappearing messages that were
 * never sent. Call it before the sending queue resumes and before a chat is shown.
 */
export async function cleanUpMessages(): Promise<void> {
  const pendingIds = readPendingIds();
  const interruptedIds = await findInterruptedMessages(pendingIds);
  await deleteUnsentDisappearing(new Set([...pendingIds, ...interruptedIds]));
}

/**
 * Regularly deletes the hashes of received messages, a day after the messages have expired. Don't delete them
 * earlier: the swarm may still return messages that the user has cleared, and only their hashes keep them
 * from being stored again.
 */
export function manageExpiringData(): void {
  const getLatest = () => readExpiryClock() - DURATION.DAYS;
  const run = async () => {
    await attempt('delete old hashes of messages', () => Data.cleanSeenMessages(getLatest()));
    await attempt('delete old last hashes', () => Data.cleanLastHashes(getLatest()));
  };
  void run();
  setInterval(run, DURATION.HOURS);
}
