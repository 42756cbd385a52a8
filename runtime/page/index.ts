/** The runtime's functions for pages. Import it first in each page. */
import type { Answer, Arguments, Contract, Name } from '../channel/contract';
import type { Handlers } from '../channel/handlers';
import { applicationHandlers, applicationRecord, peer } from './connect';
import './keys';
import './menu_bar';
import './context_menu';
import './dialog';
import './spell_check';
import './window';

export { PageGoneError, registerErrors, UnknownChannelError } from '../channel/errors';
export { addAccelerator } from './keys';
export { type NotificationOptions, showNotification } from './notification';
export { setZoomFactor } from './zoom';

type PageHandlers<C extends Contract> = Handlers<C['mainCalls'], C['mainNotices'], []>;

type PageConnection<C extends Contract> = {
  startRecord: C['startRecord'];
  /** Calls the main process and resolves to its answer. */
  call<N extends Name<C['pageCalls']>>(
    name: N,
    ...args: Arguments<C['pageCalls'][N]>
  ): Promise<Answer<C['pageCalls'][N]>>;
  /** Sends a message to the main process, without an answer. */
  notify<N extends Name<C['pageNotices']>>(name: N, ...args: Arguments<C['pageNotices'][N]>): void;
  /** Sets the function that answers when the main process calls the page. */
  handle: PageHandlers<C>['handle'];
  /** Adds a listener for a message of the main process. Returns a function that removes it. */
  listen: PageHandlers<C>['listen'];
};

export function connectPage<C extends Contract>(): PageConnection<C> {
  const handlers = applicationHandlers as unknown as PageHandlers<C>;
  return {
    startRecord: applicationRecord as C['startRecord'],
    call: (name, ...args) => peer.call(name, args) as Promise<never>,
    notify: (name, ...args) => peer.notify(name, args),
    handle: handlers.handle.bind(handlers),
    listen: handlers.listen.bind(handlers),
  };
}
