/**
 * The first module of every page. It makes the start record and the main process available to the page's
 * other modules.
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
