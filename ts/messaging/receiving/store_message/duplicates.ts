import groupBy from 'lodash/groupBy.js';
import uniqBy from 'lodash/uniqBy.js';
import { log } from '../../../util/logger';
import type { ConversationModel } from '../../conversations/conversation';
import { mayBeCopyOfDeleted } from '../../messages/delete/deleted_contents';
import { describeContent } from '../../messages/describe_content';
import type { MessageModel } from '../../messages/message';
import { StoredMessages } from '../../messages/stored_messages';
import { findStoredPosts } from '../../messages/stored_posts';
import type { Arrival } from './arrival';
import { completeUnansweredMessage, completeUnansweredPosts } from './unanswered_messages';

/**
 * Drops messages that are stored already. In direct chats and groups, these have the same author, time and
 * content. Don't leave out the content: two devices of one account may write in the same millisecond.
 */
export async function dropDuplicates(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Arrival[]> {
  const isCommunity = convo.isOpenGroupV2();
  const unanswered = isCommunity ? await dropKnownPosts(convo, arrivals) : arrivals;
  const fresh = await completeUnansweredPosts(convo, unanswered);
  if (isCommunity) return fresh;
  const known = await findKnown(convo, fresh);
  return fresh.filter(({ model, message }) => {
    const place = getPlace(model);
    const content = describeContent(message);
    const contents = known.get(place) ?? new Set();
    const isKnown = contents.has(content);
    if (isKnown) log.info('Received duplicate message. Dropping it.');
    known.set(place, contents.add(content));
    return !isKnown;
  });
}

/** Finds the arrivals that are stored already or were deleted. Returns their contents by author and time. */
async function findKnown(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Map<string, Set<string>>> {
  const known = new Map<string, Set<string>>();
  const byPlace = groupBy(arrivals, ({ model }) => getPlace(model));
  try {
    const stored = await StoredMessages.getMessagesBySenderAndSentAt(
      arrivals.map(({ model }) => ({
        source: model.get('source') ?? '',
        timestamp: model.getSentAt() ?? 0,
      })),
    );
    for (const message of stored ?? []) {
      if (message.getConversationId() !== convo.id) continue;
      const place = getPlace(message);
      const contents = known.get(place) ?? new Set();
      known.set(place, contents);
      for (const arrival of byPlace[place] ?? []) {
        const content = describeContent(arrival.message);
        if (message.isMarkedAsDeleted()) {
          if (await mayBeCopyOfDeleted(message.id, content)) contents.add(content);
        } else if (content === describeContent(message.attributes)) {
          contents.add(content);
          await completeUnansweredMessage(convo, message, arrival);
        }
      }
    }
  } catch (error) {
    log.error('isSwarmMessageDuplicate error:', error);
  }
  return known;
}

const getPlace = (model: MessageModel) => `${model.get('source')} ${model.getSentAt()}`;

/**
 * Drops posts that are stored already. This happens if a poll returns a post again while its first copy is
 * still waiting to be stored.
 */
async function dropKnownPosts(convo: ConversationModel, arrivals: Arrival[]): Promise<Arrival[]> {
  const getServerId = ({ model }: Arrival) => model.get('serverId') ?? 0;
  const posts = uniqBy(arrivals, getServerId);
  const known = await findStoredPosts(
    convo.id,
    posts.map(post => ({
      serverId: getServerId(post),
      serverTimestamp: post.model.get('serverTimestamp') ?? 0,
    })),
  );
  return posts.filter(post => !known.has(getServerId(post)));
}
