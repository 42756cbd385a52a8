/** Deletes the account: from this computer, and from the network if the user wishes. */
import { Data } from '../data/data';
import type { TokenRecord } from '../localization/tokens';
import { clearInbox } from '../messaging/communities/requests/clear_inbox';
import { OpenGroupData } from '../messaging/communities/rooms';
import { isNetworkOnline } from '../network/onions/network_status';
import { SwarmDeletion } from '../network/storage/delete_from_swarm';
import type { OpenGroupV2Room } from '../shared/community_records';
import { type DialogOptions, VessaButtonColor } from '../shared/dialogs';
import { getMainProcess } from '../shared/main_process';
import { tell } from '../shared/news';
import { deleteAllLogs } from '../shared/page_logger';
import { DURATION } from '../util/constants';
import { log } from '../util/logger';
import { timeoutWithAbort } from '../util/promise';
import { ed25519Str } from '../util/string';
import { finishOpenWork } from './open_work';
import { deleteConfiguration, uploadDeletedCopy } from './swarm_copy';

const NETWORK_TIMEOUT = 15 * DURATION.SECONDS;

/** Everything that has reached the network stays there. */
export async function deleteAccountLocally(): Promise<void> {
  await finishWorkBefore(eraseDevice, { isNetworkKept: true });
}

export async function deleteEverythingAndNetworkData(): Promise<void> {
  await finishWorkBefore(eraseNetworkAndDevice, { isNetworkKept: false });
}

/** Asks the user first if something would be lost that should reach the network. */
async function finishWorkBefore(
  erase: () => Promise<void>,
  options: { isNetworkKept: boolean },
): Promise<void> {
  let openWork: string;
  try {
    openWork = await finishOpenWork(options);
  } catch (error) {
    log.error('what is open before the deletion of the account is not known:', error);
    askToConfirm({ token: 'clearDataErrorDescriptionGeneric' }, eraseDevice);
    return;
  }
  if (!openWork) return erase();
  const okText = options.isNetworkKept ? 'clearDevice' : 'clearDeviceAndNetwork';
  askToConfirm({ token: 'clearDataOpenWork', items: openWork }, erase, okText);
}

/** The application starts anew without an account. Should something stay, the user is told. */
async function eraseDevice(): Promise<void> {
  if ((await tryToDelete()) || (await tryToDelete())) {
    restart();
  } else {
    // nothing works without the database, and the next start finishes the erasure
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
  const failedNodes = await deleteFromNetwork();
  if (failedNodes?.length === 0) {
    await eraseDevice();
    return;
  }
  const names = failedNodes?.map(ed25519Str).join(', ') ?? 'no answer';
  log.warn(`DeleteAccount => forceNetworkDeletion failed: ${names}`);
  await uploadDeletedCopy().catch(error =>
    log.error('our configuration is uploaded again at the next start only:', error),
  );
  askToConfirm({ token: 'clearDataErrorDescriptionGeneric' }, deleteAccountLocally);
}

/** Every part is tried, and a second call goes on where the first one failed. */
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

/** Emptied first, so that little is left of a file that cannot be deleted. */
async function deleteDatabase(): Promise<void> {
  try {
    await Data.removeAll();
  } catch (error) {
    // as on a second try, when the database is closed already
    log.warn('the database could not be emptied', error);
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
    onClickClose: () => {},
  });
}

function openQuestion(question: DialogOptions['confirmModal']): void {
  question.title = { token: 'clearDataAll' };
  tell('dialogToOpen', { name: 'confirmModal', options: question });
}

/** Our swarm comes last: once it is empty, only this computer has the account. */
async function deleteFromNetwork(): Promise<string[] | null> {
  if (!isNetworkOnline()) return null;
  try {
    if (!(await withinTime(deleteConfiguration))) return null;
  } catch (error) {
    log.warn('our configuration was not deleted from the network', error);
    return null;
  }
  try {
    await withinTime(clearInboxes);
  } catch (error) {
    log.warn('not all community inboxes were cleared', error);
  }
  try {
    return await withinTime(SwarmDeletion.forceNetworkDeletion);
  } catch (error) {
    log.warn('the network part of the deletion failed', error);
    return null;
  }
}

/** What has not ended by then is stopped: the user is about to decide anew. */
async function withinTime<Result>(run: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  const controller = new AbortController();
  try {
    return await timeoutWithAbort(run(controller.signal), NETWORK_TIMEOUT, controller);
  } finally {
    controller.abort();
  }
}

/** A server that refuses keeps nobody from deleting the rest. */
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
