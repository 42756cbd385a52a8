import debounce from 'lodash/debounce.js';
import type { ConversationModelProps } from '../../shared/conversation_records';
import { listen, tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { getKnownBlindedIds } from '../communities/blinded_ids';
import { getLoadedGroup } from '../groups/loaded_groups';
import type { ConversationModel } from './conversation';
import { getOpenConversationId } from './open_conversation';
import { ConvoHub } from './registry';
import { getConversationModelProps } from './render_props';

const GROUP_REFRESH_DELAY = DURATION.SECONDS;

/**
 * New messages of the open conversation are usually read within this time. They are reported as unread only
 * afterwards, or the conversation would flash as unread with each message.
 */
const READING_MS = 500;

/** The props that wait to be sent to the screens, by conversation. Newer props replace older ones. */
const updatesToDispatch = new Map<string, ConversationModelProps>();

/**
 * Reports changed conversations to the screens: the first change immediately, those that follow in batches.
 */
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

/** Conversations whose changes are reported after `READING_MS`. */
const beingRead = new Set<ConversationModel>();

export function triggerUIRefresh(convo: ConversationModel): void {
  if (isUnread(convo) && convo.id === getOpenConversationId()) {
    if (beingRead.size === 0) setTimeout(reportUnread, READING_MS);
    beingRead.add(convo);
  } else reportChange(convo);
}

/** Reports the conversations that are still unread. The others were reported when they were read. */
function reportUnread(): void {
  for (const convo of beingRead) if (isUnread(convo)) reportChange(convo);
  beingRead.clear();
}

const isUnread = (convo: ConversationModel) => Boolean(convo.unreadDetails?.unreadCount);

function reportChange(convo: ConversationModel): void {
  updatesToDispatch.set(convo.id, getConversationModelProps(convo));
  // In communities, the screens show this person's name and picture under blinded ids. Update those as well.
  for (const blindedId of getKnownBlindedIds(convo.id)) {
    const member = ConvoHub.use().get(blindedId);
    if (member) updatesToDispatch.set(blindedId, getConversationModelProps(member));
  }
  throttledAllConversationsDispatch();
}

/** Sends the collected changes of conversations to the screens now, without waiting for more. */
export function flushUIRefresh(): void {
  reportUnread();
  throttledAllConversationsDispatch.flush();
}

listen('groupsChanged', ids => {
  // Skip groups that were removed.
  const loaded = ids.filter(getLoadedGroup);
  if (loaded.length > 0) setTimeout(() => refreshConversations(loaded), GROUP_REFRESH_DELAY);
});

function refreshConversations(ids: string[]): void {
  const convos = ConvoHub.use().getConversations();
  for (const convo of convos.filter(({ id }) => ids.includes(id))) triggerUIRefresh(convo);
}
