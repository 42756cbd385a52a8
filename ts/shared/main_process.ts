/** Connects the code of a page to the main process. Each page sets the connection in its first module. */
import type { Answer, Arguments, Name } from '../../runtime/channel/contract';
import type { Handlers } from '../../runtime/channel/handlers';
import type { AppContract } from './contract';

type PageCalls = AppContract['pageCalls'];
type PageNotices = AppContract['pageNotices'];
type PageHandlers = Handlers<AppContract['mainCalls'], AppContract['mainNotices'], []>;

/** The page's connection to the main process. */
export interface MainProcess {
  /** Calls a function of the main process and resolves to its result. */
  call<N extends Name<PageCalls>>(
    name: N,
    ...args: Arguments<PageCalls[N]>
  ): Promise<Answer<PageCalls[N]>>;
  /** Sends a message that has no answer. */
  notify<N extends Name<PageNotices>>(name: N, ...args: Arguments<PageNotices[N]>): void;
  handle: PageHandlers['handle'];
  listen: PageHandlers['listen'];
}

let mainProcess: MainProcess | undefined;

export function getMainProcess(): MainProcess {
  if (!mainProcess) throw new Error('There is no connection to the main process');
  return mainProcess;
}

export function setMainProcess(connection: MainProcess | undefined): void {
  mainProcess = connection;
}
