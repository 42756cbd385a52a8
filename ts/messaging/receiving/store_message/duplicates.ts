import { Data } from '../../../data/data';
import { log } from '../../../util/logger';
import type { ConversationModel } from '../../conversations/conversation';
import type { MessageModel } from '../../messages/message';
import type { Arrival } from './arrival';

/** A message is known by its author and the time at which it was sent. */
export async function dropDuplicates(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Arrival[]> {
  if (convo.isOpenGroupV2()) return dropOwnPosts(convo, arrivals);
  const known = await findKnown(arrivals);
  return arrivals.filter(({ model }) => {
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

/** Whoever asks the server has dropped the rest. A poll may bring our own post before the answer to it. */
async function dropOwnPosts(convo: ConversationModel, arrivals: Arrival[]): Promise<Arrival[]> {
  const isNew = await Promise.all(
    arrivals.map(async ({ model }) => {
      const serverId = model.get('serverId');
      if (!model.isOutgoing() || !serverId) return true;
      return !(await Data.getMessageByServerId(convo.id, serverId, true));
    }),
  );
  return arrivals.filter((_, index) => isNew[index]);
}
