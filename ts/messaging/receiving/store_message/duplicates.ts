import uniqBy from 'lodash/uniqBy.js';
import { Data } from '../../../data/data';
import { log } from '../../../util/logger';
import type { ConversationModel } from '../../conversations/conversation';
import type { MessageModel } from '../../messages/message';
import type { Arrival } from './arrival';
import { completeUnansweredPosts } from './unanswered_posts';

/** A message is known by its author and the time at which it was sent. */
export async function dropDuplicates(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Arrival[]> {
  const isCommunity = convo.isOpenGroupV2();
  const unanswered = isCommunity ? await dropKnownPosts(convo, arrivals) : arrivals;
  const fresh = await completeUnansweredPosts(convo, unanswered);
  if (isCommunity) return fresh;
  const known = await findKnown(fresh);
  return fresh.filter(({ model }) => {
    const key = getKey(model);
    if (known.has(key)) log.info('Received duplicate message. Dropping it.');
    return !known.has(key) && known.add(key);
  });
}

async function findKnown(arrivals: Arrival[]): Promise<Set<string>> {
  try {
    const stored = await Data.getMessagesBySenderAndSentAt(
      arrivals.map(({ model }) => ({
        source: model.get('source') ?? '',
        timestamp: model.getSentAt() ?? 0,
      })),
    );
    return new Set(stored?.map(getKey));
  } catch (error) {
    log.error('isSwarmMessageDuplicate error:', error);
    return new Set();
  }
}

const getKey = (model: MessageModel) => `${model.get('source')} ${model.getSentAt()}`;

/** A poll may bring again what still waits here, and our own post before the answer to it. */
async function dropKnownPosts(convo: ConversationModel, arrivals: Arrival[]): Promise<Arrival[]> {
  const getServerId = ({ model }: Arrival) => model.get('serverId') ?? 0;
  const posts = uniqBy(arrivals, getServerId);
  const ids = await Data.getMessageIdsFromServerIds(posts.map(getServerId), convo.id);
  if (!ids?.length) return posts;
  const stored = await Data.getMessagesById(ids);
  const known = new Set(stored.map(message => message.get('serverId')));
  return posts.filter(post => !known.has(getServerId(post)));
}
