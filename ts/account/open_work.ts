/** Finds data that exists only on this computer and would be lost if the account were deleted here. */

import { UserUtils } from '../identity/user';
import { tr } from '../localization/locale_tools';
import { getBrowserLocale } from '../localization/shared';
import { leaveCall } from '../messaging/calls/call_engine';
import { isFirstMergeMissing } from '../messaging/config_sync/first_merge';
import { requiredUserVariants } from '../messaging/config_sync/user_objects';
import { readExpiryClock } from '../messaging/disappearing/expiry_clock';
import { runners } from '../messaging/jobs/runner';
import { GROUP_RUNNERS } from '../messaging/jobs/start_runners';
import { UserSync } from '../messaging/jobs/user_sync';
import { StoredMessages } from '../messaging/messages/stored_messages';
import { readContent } from '../messaging/sending/content/raw_message';
import { MessageQueue } from '../messaging/sending/queue/message_queue';
import { pendingMessages } from '../messaging/sending/queue/pending_message_cache';
import { isNetworkOnline } from '../network/onions/network_status';
import { DURATION } from '../util/constants';
import { log } from '../util/logger';
import { allowOnlyOneAtATime, sleepFor } from '../util/promise';
import { waitForUnfinishedWork } from '../util/unfinished_work';
import { UserGenericWrapperActions } from '../webworker/wrappers/user_generic';
import { describeOpenPayment } from './payments/open_payments';
import { waitForOpenPayments } from './payments/resume_payments';

const PATIENCE = 8 * DURATION.SECONDS;
const PAUSE = DURATION.SECONDS / 4;

/**
 * Tries for a few seconds to send unsent messages, changes and payments. Returns a text that lists what could
 * not be sent, or an empty text. If `isNetworkKept` is false, the account is being deleted from the network
 * as well, so data for our own devices is ignored.
 */
export async function finishOpenWork({ isNetworkKept }: { isNetworkKept: boolean }) {
  leaveCall();
  const patience = isNetworkOnline() ? PATIENCE : 0;
  if (patience > 0) MessageQueue.use().processAllPending();
  const errors: unknown[] = [];
  const [changes, messages, payments] = await Promise.all([
    waitUntilNone(() => countChanges(isNetworkKept), patience, errors),
    waitUntilNone(() => countUnsentMessages(isNetworkKept), patience, errors),
    waitForOpenPayments(patience),
    Promise.race([waitForUnfinishedWork(), sleepFor(patience)]),
  ]);
  const items = [
    ...(changes > 0 ? [tr('openWorkChanges')] : []),
    ...(messages > 0 ? [tr('openWorkMessages', { count: messages })] : []),
    ...payments.map(describeOpenPayment),
  ];
  // Something could not be counted, so there may be unsent data nevertheless.
  if (items.length === 0 && errors.length > 0) throw errors[0];
  return new Intl.ListFormat(getBrowserLocale()).format(items);
}

/**
 * Waits until `count` returns 0, but at most `patience` milliseconds. Returns the last number. If counting
 * fails, adds the error to `errors` and returns 0, so that the caller can still report other unsent data.
 */
async function waitUntilNone(
  count: () => Promise<number>,
  patience: number,
  errors: unknown[],
): Promise<number> {
  const end = performance.now() + patience;
  for (;;) {
    const left = await count().catch(error => {
      log.error('could not count unsent messages or changes:', error);
      errors.push(error);
      return 0;
    });
    if (left === 0 || performance.now() >= end) return left;
    await sleepFor(PAUSE);
  }
}

async function countChanges(isNetworkKept: boolean): Promise<number> {
  const jobsForOthers = [...GROUP_RUNNERS, runners.statusSendRunner].flatMap(runner =>
    runner.getScheduledJobs(),
  ).length;
  if (!isNetworkKept || isFirstMergeMissing()) return jobsForOthers;
  const needs = await Promise.all(
    requiredUserVariants.map(UserGenericWrapperActions.needsPush),
  ).catch(error => {
    if (jobsForOthers === 0) throw error;
    log.error('could not count changes to our configuration:', error);
    return [];
  });
  const changedObjects = needs.filter(Boolean).length;
  if (changedObjects > 0 && isNetworkOnline()) {
    const { pushChangesToUserSwarmIfNeeded } = UserSync;
    allowOnlyOneAtATime('the last push', pushChangesToUserSwarmIfNeeded).catch(error =>
      log.warn('could not push the last changes:', error),
    );
  }
  return jobsForOthers + changedObjects;
}

async function countUnsentMessages(isNetworkKept: boolean): Promise<number> {
  const pending = pendingMessages
    .getAllPending()
    .filter(({ device }) => isNetworkKept || !UserUtils.isUsFromCache(device))
    .filter(message => !readContent(message).receiptMessage);
  // Also count messages whose files are still being uploaded, which are not in the queue yet.
  const unsent = (
    await StoredMessages.getOutgoingNeitherSentNorFailed(readExpiryClock() - DURATION.DAYS)
  ).filter(message => !message.isControlMessage() && !message.isMarkedAsDeleted());
  const ids = [
    ...pending.map(message => message.dbMessageIdentifier),
    ...unsent.map(({ id }) => id),
  ];
  return new Set(ids).size;
}
