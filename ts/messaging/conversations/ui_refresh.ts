import debounce from 'lodash/debounce.js';
import type { ConversationModelProps } from '../../shared/conversation_records';
import { tell } from '../../shared/news';
import { getKnownBlindedIds } from '../communities/blinded_ids';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';
import { getConversationModelProps } from './render_props';

/** The props that wait to be sent to the screens, by conversation. Newer props replace older ones. */
const updatesToDispatch = new Map<string, ConversationModelProps>();

/** Reports the first change immediately, and combines those that follow shortly after it. */
const throttledAllConversationsDispatch = debounce(
  () => {
    if (updatesToDispatch.size === 0) return;
    const updates = [...updatesToDispatch.values()];
    updatesToDispatch.clear();
    tell('conversationsChanged', updates);
  },
  500,
  { maxWait: 1000, leading: true, trailing: true },
);

export function triggerUIRefresh(convo: ConversationModel): void {
  updatesToDispatch.set(convo.id, getConversationModelProps(convo));
  // communities show this person's name and picture under other ids
  for (const blindedId of getKnownBlindedIds(convo.id)) {
    const member = ConvoHub.use().get(blindedId);
    if (member) updatesToDispatch.set(blindedId, getConversationModelProps(member));
  }
  throttledAllConversationsDispatch();
}

/** Reports waiting changes immediately. */
export function flushUIRefresh(): void {
  throttledAllConversationsDispatch.flush();
}
