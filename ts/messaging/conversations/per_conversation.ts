import { log } from '../../util/logger';
import type { ConversationModel } from './conversation';

/**
 * Limits how often `work` runs, separately for each conversation. `limit` is a function such as `throttle` or
 * `debounce`.
 */
export function perConversation<Args extends unknown[]>(
  work: (convo: ConversationModel, ...args: Args) => Promise<unknown>,
  limit: (run: (...args: Args) => void) => (...args: Args) => unknown,
): (convo: ConversationModel, ...args: Args) => void {
  const limited = new WeakMap<ConversationModel, (...args: Args) => unknown>();
  return (convo, ...args) => {
    let run = limited.get(convo);
    if (!run) {
      run = limit((...lastArgs) => {
        work(convo, ...lastArgs).catch(error => {
          log.error(`${work.name} of ${convo.idForLogging()} failed`, error);
        });
      });
      limited.set(convo, run);
    }
    run(...args);
  };
}
