/**
 * The first module of every page. It connects the page to the main process, and makes the start record
 * available: the settings that other modules read while they load.
 */
import { connectPage, registerErrors } from '../../runtime/page';
import type { AppContract } from '../shared/contract';
import { setMainProcess } from '../shared/main_process';
import { setStartRecord } from '../shared/start_record';

const connection = connectPage<AppContract>();
setStartRecord(connection.startRecord);
setMainProcess(connection);

export const { startRecord, call, notify, handle, listen } = connection;
export { registerErrors };
