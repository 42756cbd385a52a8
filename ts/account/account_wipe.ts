/** Deletes the account from this computer, and from the network if the user chooses so. */
import { Data } from '../data/data';
import type { TokenRecord } from '../localization/tokens';
import { clearInbox } from '../messaging/communities/requests/clear_inbox';
import { OpenGroupData } from '../messaging/communities/rooms';
import { isNetworkOnline } from '../network/onions/network_status';
import { runWithPatience } from '../network/run_with_patience';
import { SwarmDeletion } from '../network/storage/delete_from_swarm';
import type { OpenGroupV2Room } from '../shared/community_records';
import { type DialogOptions, VessaButtonColor } from '../shared/dialogs';
import { tell } from '../shared/events';
import { getMainProcess } from '../shared/main_process';
import { deleteAllLogs } from '../shared/page_logger';
import { DURATION } from '../util/constants';
import { log } from '../util/logger';
import { ed25519Str } from '../util/string';
import { forgetConfirmedDeletion, noteConfirmedDeletion } from './confirmed_deletion';
import { finishOpenWork } from './open_work';
import { deleteConfiguration, uploadDeletedCopy } from './swarm_copy';

const NETWORK_TIMEOUT = 15 * DURATION.SECONDS;

/** Deletes the account from this computer only. */
export async function deleteAccountLocally(): Promise<void> {
  await noteConfirmedDeletion('device_only');
  await finishWorkBefore(eraseDevice, { isNetworkKept: true });
}

export async function deleteEverythingAndNetworkData(): Promise<void> {
  await noteConfirmedDeletion('device_and_network');
  await finishWorkBefore(eraseNetworkAndDevice, { isNetworkKept: false });
}

/**
 * Tries to send what is still unsent, then calls `erase`. If messages, payments or changes would be lost, the
 * user has to confirm first.
 */
async function finishWorkBefore(
  erase: () => Promise<void>,
  options: { isNetworkKept: boolean },
): Promise<void> {
  let openWork: string;
  try {
    openWork = await finishOpenWork(options);
  } catch (error) {
    log.error('could not check for unsent data before deleting the account:', error);
    askToConfirm({ token: 'clearDataErrorDescriptionGeneric' }, eraseDevice);
    return;
  }
  if (!openWork) return erase();
  const okText = options.isNetworkKept ? 'clearDevice' : 'clearDeviceAndNetwork';
  askToConfirm({ token: 'clearDataOpenWork', items: openWork }, erase, okText);
}

/**
 * Deletes everything and restarts the application. If that fails twice, a dialog asks the user to restart.
 */
async function eraseDevice(): Promise<void> {
  if ((await tryToDelete()) || (await tryToDelete())) {
    restart();
  } else {
    // Only offer a restart: the application can't go on without its database, and the next start continues
    // the deletion.
    openQuestion({
      i18nMessage: { token: 'clearDataUnfinished' },
      okText: { token: 'restart' },
      hideCancel: true,
      onClickOk: restart,
      onClickClose: restart,
    });
  }
}

async function eraseNetworkAndDevice(): Promise<void> {
  const result = await deleteFromNetwork();
  if (result === 'deleted') {
    await eraseDevice();
    return;
  }
  await uploadDeletedCopy().catch(error =>
    log.error('could not upload our configuration again; the next start will retry:', error),
  );
  const token = result === 'kept' ? 'clearDataErrorDescriptionGeneric' : 'clearDataMessagesLost';
  askToConfirm({ token }, deleteAccountLocally);
}

/**
 * Deletes the logs, the database and all other data on this computer. If one part can't be deleted, deletes
 * the others and then throws. Can be called again after a failure.
 */
export async function deleteDbLocally(): Promise<void> {
  const beginErasure = () => getMainProcess().call('begin-erasure');
  const parts = [beginErasure, deleteAllLogs, deleteDatabase, Data.eraseUserData];
  const failures: unknown[] = [];
  for (const deletePart of parts) {
    try {
      await deletePart();
    } catch (error) {
      failures.push(error);
    }
  }
  if (failures.length > 0) {
    throw new AggregateError(failures, `Not all data could be deleted: ${failures.join(', ')}`);
  }
}

/** Empties the database first, in case its file cannot be deleted. */
async function deleteDatabase(): Promise<void> {
  try {
    await Data.removeAll();
  } catch (error) {
    // Continue after the error: in a second attempt, the database is already closed.
    log.warn('could not empty the database', error);
  }
  await Data.close();
  await Data.removeDB();
}

async function tryToDelete(): Promise<boolean> {
  try {
    await deleteDbLocally();
    return true;
  } catch (error) {
    log.error('Something went wrong deleting all data:', error);
    return false;
  }
}

function askToConfirm(
  i18nMessage: TokenRecord,
  onClickOk: () => Promise<void>,
  okText: 'clearDevice' | 'clearDeviceAndNetwork' = 'clearDevice',
): void {
  openQuestion({
    i18nMessage,
    okText: { token: okText },
    okTheme: VessaButtonColor.Danger,
    cancelText: { token: 'cancel' },
    onClickOk,
    onClickClose: forgetConfirmedDeletion,
  });
}

function openQuestion(question: DialogOptions['confirmModal']): void {
  question.title = { token: 'clearDataAll' };
  tell('dialogToOpen', { name: 'confirmModal', options: question });
}

/**
 * Deletes the account's data from the network. Returns "kept" if no messages were deleted: the user can keep
 * the account, since the configuration can be uploaded again. Returns "partly" if some messages may be gone.
 * Begins with what can be restored, and goes on only if that has succeeded.
 */
async function deleteFromNetwork(): Promise<'deleted' | 'kept' | 'partly'> {
  if (!isNetworkOnline()) return 'kept';
  try {
    if (!(await runWithPatience(deleteConfiguration, NETWORK_TIMEOUT))) return 'kept';
  } catch (error) {
    log.warn('could not delete our configuration from the network', error);
    return 'kept';
  }
  try {
    const failedNodes = await runWithPatience(SwarmDeletion.forceNetworkDeletion, NETWORK_TIMEOUT);
    if (failedNodes?.length !== 0) {
      const names = failedNodes?.map(ed25519Str).join(', ') ?? 'no answer';
      log.warn(`DeleteAccount => forceNetworkDeletion failed: ${names}`);
      return 'partly';
    }
  } catch (error) {
    log.warn('could not delete our messages from the network', error);
    return 'partly';
  }
  try {
    await runWithPatience(clearInboxes, NETWORK_TIMEOUT);
  } catch (error) {
    log.warn('could not clear all community inboxes', error);
  }
  return 'deleted';
}

/**
 * Deletes all direct messages to us from the servers of our communities. Only logs failures, so that one
 * server can't prevent the deletion of the account.
 */
async function clearInboxes(signal: AbortSignal): Promise<void> {
  const rooms = await OpenGroupData.getAllV2OpenGroupRooms();
  const clear = async (room: OpenGroupV2Room) => {
    if (!(await clearInbox(room, signal))) {
      throw new Error(`Failed to clear inbox for ${room.conversationId}`);
    }
    log.info('Inbox cleared for room', room.conversationId);
  };
  for (const outcome of await Promise.allSettled(rooms.map(clear))) {
    if (outcome.status === 'rejected') {
      log.error(outcome.reason);
    }
  }
}

function restart(): void {
  getMainProcess().notify('restart');
}
