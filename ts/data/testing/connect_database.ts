/**
 * Connects page code to a real database in a single process, for tests. Calls are encoded and handled as
 * between a real page and the main process.
 *
 *     const database = await connectDatabase();
 *     const { accountId } = await saveTestAccount();
 *     await Data.saveConversation({ id: accountId, type: 'private' });
 *     await database.remove();
 */
import { codec } from '../../../runtime/channel/channel';
import { Handlers, type MainHandlers } from '../../../runtime/channel/handlers';
import { Peer } from '../../../runtime/channel/peer';
import { initAttachmentsChannel } from '../../node/attachments/attachment_channel';
import { setDatabasePaths } from '../../node/database/database_files';
import { initializeSqlChannel } from '../../node/database/sql_channel';
import { openTemplateDatabase } from '../../node/testing/template_database';
import { areCallbacksSet, type Callbacks, setCallbacks } from '../../shared/callbacks';
import type { AppContract, StartRecord } from '../../shared/contract';
import { type MainProcess, setMainProcess } from '../../shared/main_process';
import { getStartRecord, setStartRecord } from '../../shared/start_record';
import { initData, shutdown } from '../data_init';
import { Storage } from '../storage';

type AppHandlers = MainHandlers<AppContract, unknown>;

export interface ConnectedDatabase {
  userDataPath: string;
  /**
   * Tests add handlers here for messages from the page that concern neither the database nor the attachments.
   */
  main: Pick<AppHandlers, 'handle' | 'listen'>;
  remove(): Promise<void>;
}

/** Opens a test database, connects the page's code to it and loads the settings. */
export async function connectDatabase(folder?: string): Promise<ConnectedDatabase> {
  const { configDir: userDataPath, remove } = await openTemplateDatabase(folder);
  setDatabasePaths(userDataPath);
  setStartRecord({ ...getStartRecord(), userDataPath } as StartRecord);
  const main: AppHandlers = new Handlers();
  initializeSqlChannel(main);
  await initAttachmentsChannel(main, { userDataPath });
  setMainProcess(connectTo(main));
  initData();
  if (!areCallbacksSet()) setTestCallbacks();
  await Storage.fetch();
  return {
    userDataPath,
    main,
    async remove() {
      await shutdown();
      Storage.reset();
      setMainProcess(undefined);
      remove();
    },
  };
}

/** Returns a page's connection to the given main process. Like the runtime, it encodes all messages. */
export function connectTo(main: AppHandlers): MainProcess {
  const page: Handlers<AppContract['mainCalls'], AppContract['mainNotices'], []> = new Handlers();
  const mainEnd: Peer = new Peer({
    codec,
    sendFrame: frame => queueMicrotask(() => pageEnd.receiveFrame(frame)),
    findHandler: name => main.findHandler(name, undefined),
    findListeners: name => main.findListeners(name, undefined),
  });
  const pageEnd: Peer = new Peer({
    codec,
    sendFrame: frame => queueMicrotask(() => mainEnd.receiveFrame(frame)),
    findHandler: name => page.findHandler(name),
    findListeners: name => page.findListeners(name),
  });
  return {
    call: (name, ...args) => pageEnd.call(name, args) as Promise<never>,
    notify: (name, ...args) => pageEnd.notify(name, args),
    handle: page.handle.bind(page),
    listen: page.listen.bind(page),
  };
}

/** Sets the callbacks that the page's code needs. Those that the test does not pass do nothing. */
export function setTestCallbacks(ownAnswers?: Partial<Callbacks>): void {
  setCallbacks({
    checkExpiringMessages() {},
    rebuildConfigObjects: async () => {},
    ...ownAnswers,
  });
}
